// Reading a return file: which it is, whose it is, and its titles. Whatever goes wrong leaves the component as it was.
#include "base/ansi.h"
#include "base/clock.h"
#include "base/paths.h"
#include "boleto/BrBoleto.h"
#include "boleto/leiaute.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

namespace Boleto {

namespace {

// Lines end with CR LF, LF or CR. Empty ones at the end don't count, nor does the mark that DOS ended texts with.
std::vector<QByteArrayView> linhasDe(QByteArrayView texto)
{
    while (!texto.isEmpty() && QByteArrayView("\r\n\x1a").contains(texto.back())) texto.chop(1);
    std::vector<QByteArrayView> linhas;
    for (qsizetype de = 0, ate; de < texto.size(); de = ate + 1) {
        for (ate = de; ate < texto.size() && texto[ate] != '\r' && texto[ate] != '\n';) ++ate;
        linhas.push_back(texto.sliced(de, ate - de));
        if (texto.sliced(ate).startsWith("\r\n")) ++ate;
    }
    return linhas;
}

// What reading changes, put back unless the file was read to its end.
class Antes
{
public:
    explicit Antes(TBrBoleto &boleto) : m_boleto(boleto), banco(boleto), m_cedente(boleto.Cedente),
          m_layout(boleto.LayoutRemessa)
    {
        m_titulos.swap(boleto.ListadeBoletos);
    }
    ~Antes()
    {
        if (lido) return;
        if (trocou) m_boleto.Banco.troca(banco);
        m_boleto.Cedente = m_cedente;
        m_boleto.LayoutRemessa = m_layout;
        m_titulos.swap(m_boleto.ListadeBoletos);
    }

private:
    TBrBoleto &m_boleto;

public:
    TBrBanco banco;
    bool trocou = false, lido = false;

private:
    TBrCedente m_cedente;
    TBrLayoutRemessa m_layout;
    TListadeBoletos m_titulos;
};

void preencheCedente(TBrCedente &cedente, const DadosRetorno &arquivo)
{
    const auto se = [](const QString &lido, QString &campo) {
        if (!lido.isEmpty()) campo = lido;
    };
    se(arquivo.Nome, cedente.Nome);
    se(arquivo.CodigoCedente, cedente.CodigoCedente);
    se(arquivo.Convenio, cedente.Convenio);
    if (!arquivo.Agencia.isEmpty()) {
        cedente.setAgencia(arquivo.Agencia);
        cedente.AgenciaDigito = arquivo.AgenciaDigito;
    }
    if (!arquivo.Conta.isEmpty()) {
        cedente.setConta(arquivo.Conta);
        cedente.ContaDigito = arquivo.ContaDigito;
    }
    if (arquivo.TipoInscricao == pNenhum || arquivo.CNPJCPF.toLongLong() == 0) return; // some files leave them out
    cedente.TipoInscricao = arquivo.TipoInscricao;
    cedente.setCNPJCPF(arquivo.CNPJCPF);
}

} // namespace

void TBrBoleto::LerRetorno()
{
    if (NomeArqRetorno.isEmpty()) throw EBrBoletoException(QStringLiteral("NomeArqRetorno deve ser informado."));
    QString caminho = Paths::real(NomeArqRetorno);
    if (!QFileInfo(caminho).isFile()) caminho = Paths::real(DirArqRetorno + u'/' + NomeArqRetorno);
    QFile arquivo(caminho);
    if (!arquivo.exists()) throw EBrBoletoException(QStringLiteral("Arquivo não encontrado:\r\n") + caminho);
    if (!arquivo.open(QIODevice::ReadOnly))
        throw EBrBoletoException(caminho + QStringLiteral("\r\n") + arquivo.errorString());
    LerRetorno(arquivo.readAll());
}

void TBrBoleto::LerRetorno(const QByteArray &conteudo)
{
    const auto recusa = [this](const QString &porque) {
        throw EBrBoletoException(NomeArqRetorno + QStringLiteral("\r\n") + porque);
    };
    const std::vector<QByteArrayView> linhas = linhasDe(conteudo);
    if (linhas.empty())
        throw EBrBoletoException(
            QStringLiteral("O Arquivo de Retorno:\r\n%1\r\nestá vazio.\r\n Não há dados para processar")
                .arg(NomeArqRetorno));

    // Which layout, of which bank, and whether it is all there
    const QString primeira = Ansi::decode(linhas.front());
    const int largura = int(primeira.size());
    if (largura != 240 && largura != 400)
        recusa(QStringLiteral("Não é um arquivo de  Retorno de cobrança CNAB240 ou CNAB400"));
    const bool e240 = largura == 240;
    if (e240 ? primeira[142] != u'2' : !primeira.startsWith(u"02RETORNO"))
        recusa(QStringLiteral("Não é um arquivo de Retorno de cobrança com layout CNAB%1").arg(largura));
    if (linhas.size() < 3 || linhas.back().size() < 8 || linhas.back()[e240 ? 7 : 0] != '9')
        recusa(QStringLiteral("O arquivo de retorno está incompleto: falta o registro final."));

    Antes antes(*this);
    LayoutRemessa = e240 ? c240 : c400;
    const int banco = primeira.mid(e240 ? 0 : 76, 3).toInt();
    if (banco != Banco->Numero && (banco != Banco->NumeroCorrespondente || !banco)) {
        if (!LeCedenteRetorno)
            throw EBrBoletoException(QStringLiteral("Arquivo de retorno de banco diferente do Cedente"));
        antes.banco.setTipoCobranca(GetTipoCobranca(banco));
        Banco.troca(antes.banco);
        antes.trocou = true;
    }
    const LeiauteRetorno *leiaute = e240 ? Banco->retorno240 : Banco->retorno400;
    if (!leiaute)
        recusa(QStringLiteral("O retorno CNAB%1 do banco %2 não está implementado.").arg(largura).arg(Banco->Nome));

    // Whose it is
    DadosRetorno arquivo;
    leiaute->arquivo.em(primeira, {arquivo});
    leiaute->segundaLinha.em(Ansi::decode(linhas[1]), {arquivo});
    if (LeCedenteRetorno) preencheCedente(Cedente, arquivo);
    else if (leiaute->confere) leiaute->confere(*Banco, arquivo);

    // The titles
    const QDate hoje = Clock::today();
    for (size_t i = 1; i + 1 < linhas.size(); ++i) {
        const QString texto = Ansi::decode(linhas[i]);
        const QStringView linha = texto;
        if (linha.size() > largura) recusa(QStringLiteral("A linha %1 tem %2 caracteres.").arg(i + 1).arg(linha.size()));
        const QStringView marca = !e240 ? linha.left(1) : linha.mid(7, 1) == u"3" ? linha.mid(13, 1) : QStringView();
        for (const Detalhe &detalhe : leiaute->detalhes) {
            if (marca != QChar(detalhe.marca) || (detalhe.quando && !detalhe.quando(Cedente))) continue;
            if (detalhe.novoTitulo) ListadeBoletos.emplace_back(*this, hoje);
            if (!ListadeBoletos.empty()) detalhe.campos.em(linha, {arquivo, &ListadeBoletos.back()});
            break;
        }
    }
    NumeroArquivo = arquivo.NumeroArquivo;
    DataArquivo = arquivo.DataArquivo;
    DataCreditoLanc = arquivo.DataCreditoLanc;
    antes.lido = true;
}

} // namespace Boleto
