#include "dfe/servicos.h"

#include "base/paths.h"
#include "dfe/auxiliar.h"
#include "dfe/excecao.h"

#include <QFile>
#include <QStringList>

static void iniciarRecursos() { Q_INIT_RESOURCE(servicos); } // a library's own are not found by themselves

namespace {

QString ler(const QString &caminho)
{
    QFile arquivo(caminho);
    return arquivo.open(QIODevice::ReadOnly) ? TextoRecebido(arquivo.readAll()) : QString();
}

} // namespace

QString VersaoParaTexto(double versao) { return versao > 0 ? QString::number(versao, 'f', 2) : QString(); }
double TextoParaVersao(QStringView texto) { return texto.toDouble(); }

TabelaServicos::TabelaServicos(const QString &arquivo, const QString &nome) : m_nome(nome)
{
    iniciarRecursos();
    QString texto = ler(Paths::real(arquivo.trimmed().isEmpty() ? QString(nome + u".ini") : arquivo.trimmed()));
    if (texto.isEmpty()) texto = ler(u":/dfe/" + nome + u".ini");
    m_tabela = Ini(texto);
}

// Leaves in `versao` the highest version up to the one asked for; 0 for an address that has none.
QString TabelaServicos::endereco(const QString &secao, const QString &servico, double &versao) const
{
    const Ini::Chaves *chaves = m_tabela.secao(secao);
    if (!chaves) return {};
    const QString base = servico + u'_';
    const QString exato =
        versao > 0 ? m_tabela.valor(secao, base + VersaoParaTexto(versao)).value_or(QString()) : QString();
    if (!exato.isEmpty()) return exato;

    double achada = 0;
    QString url;
    for (const auto &[chave, valor] : *chaves) {
        if (!chave.startsWith(base, Qt::CaseInsensitive)) continue;
        const double esta = TextoParaVersao(QStringView(chave).mid(base.size()));
        if (esta > achada && esta <= versao) achada = esta, url = valor;
    }
    versao = achada;
    return achada > 0 ? url : m_tabela.valor(secao, servico).value_or(QString());
}

TServicoDFe TabelaServicos::localizar(const QString &modelo, const QString &uf, TdfeTipoAmbiente ambiente,
                                      const QString &servico, double versao) const
{
    if (modelo.isEmpty()) throw EBrDFeException(QStringLiteral("ModeloDFe não pode ser vazio"));
    if (uf.isEmpty()) throw EBrDFeException(QStringLiteral("UF não pode ser vazia"));

    QString secao = modelo + u'_' + uf + (ambiente == TdfeTipoAmbiente::taProducao ? u"_P" : u"_H");
    for (QStringList visitadas;;) {
        const auto ler = [&](const char *chave) {
            return m_tabela.valor(secao, QLatin1String(chave)).value_or(QString());
        };
        TServicoDFe achado;
        achado.Versao = versao;
        achado.URL = endereco(secao, servico, achado.Versao);
        double outra = versao;
        achado.Servico = endereco(ler("WSDL"), servico, outra);
        achado.SoapAction = endereco(ler("SoapAction"), servico, outra = versao);
        if (!achado.URL.isEmpty()) return achado;

        const QString aqui = u'"' + secao + u'"', arquivo = u" no arquivo \"" + m_nome + u'"';
        if (visitadas.contains(secao, Qt::CaseInsensitive))
            throw EBrDFeException(u"Redirecionamento circular detectado: Seção " + aqui + arquivo);
        if (!m_tabela.secao(secao)) throw EBrDFeException(u"Seção " + aqui + u" não encontrada" + arquivo);
        if (ler("Usar").isEmpty())
            throw EBrDFeException(u"URL para o serviço \"" + servico + u"\" não encontrada na seção " + aqui + arquivo);
        visitadas << secao;
        secao = ler("Usar");
    }
}
