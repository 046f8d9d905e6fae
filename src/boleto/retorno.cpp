// Reading a return file: which it is, whose it is, and its titles.
#include "base/ansi.h"
#include "base/clock.h"
#include "base/paths.h"
#include "base/rotinas.h"
#include "boleto/BrBoleto.h"
#include "boleto/leiaute.h"

#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>

namespace Boleto {

namespace {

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
    QChar tipo;
    QString mensagem;
    if (ValidaDocumento(arquivo.CNPJCPF, tipo, mensagem)) cedente.setCNPJCPF(arquivo.CNPJCPF);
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
    ListadeBoletos.clear();
    const auto recusa = [this](const QString &porque) {
        throw EBrBoletoException(NomeArqRetorno + QStringLiteral("\r\n") + porque);
    };
    static const QRegularExpression fimDeLinha(QStringLiteral("[\r\n\x1a]+")); // DOS ended texts with a mark
    QStringList linhas = Ansi::decode(conteudo).split(fimDeLinha, Qt::SkipEmptyParts);
    if (linhas.isEmpty())
        throw EBrBoletoException(
            QStringLiteral("O arquivo de retorno\r\n%1\r\nestá vazio. Não há dados para processar.")
                .arg(NomeArqRetorno));
    const QString &cabecalho = linhas.front();
    const auto largura = cabecalho.size();
    if (largura != 240 && largura != 400)
        recusa(QStringLiteral("Não é um arquivo de retorno de cobrança CNAB 240 ou CNAB 400"));
    if (largura == 240 ? cabecalho[142] != u'2' : !cabecalho.startsWith(u"02RETORNO"))
        recusa(QStringLiteral("Não é um arquivo de retorno de cobrança com leiaute CNAB %1").arg(largura));
    LayoutRemessa = largura == 240 ? c240 : c400;
    for (QString &linha : linhas) linha.resize(largura, u' '); // some banks drop the blanks at its end
    const auto registro = [largura](const QString &linha) { return linha[largura == 240 ? 7 : 0]; };
    if (linhas.size() < 2 || registro(linhas.back()) != u'9')
        recusa(QStringLiteral("O arquivo de retorno está incompleto: falta o registro final."));

    const int banco = cabecalho.mid(largura == 240 ? 0 : 76, 3).toInt();
    if (banco != Banco->Numero && (banco != Banco->NumeroCorrespondente || !banco)) {
        if (!LeCedenteRetorno)
            throw EBrBoletoException(QStringLiteral("O arquivo de retorno é de outro banco que o do cedente"));
        Banco.setTipoCobranca(GetTipoCobranca(banco));
    }
    const LeiauteRetorno *leiaute = LayoutRemessa == c240 ? Banco->retorno240 : Banco->retorno400;
    if (!leiaute)
        recusa(QStringLiteral("O retorno CNAB %1 do banco %2 não está implementado.").arg(largura).arg(Banco->Nome));

    DadosRetorno dados;
    leiaute->arquivo.em(cabecalho, {*Banco, dados});
    if (registro(linhas[1]) != u'9') leiaute->segundaLinha.em(linhas[1], {*Banco, dados});
    if (LeCedenteRetorno) preencheCedente(Cedente, dados);
    else if (leiaute->confere) leiaute->confere(*Banco, dados);
    NumeroArquivo = dados.NumeroArquivo;
    DataArquivo = dados.DataArquivo;
    DataCreditoLanc = dados.DataCreditoLanc;

    const QDate hoje = Clock::today();
    for (const QString &linha : std::as_const(linhas)) {
        const QChar marca = largura == 400 ? linha[0] : registro(linha) == u'3' ? linha[13] : u' ';
        for (const Detalhe &detalhe : leiaute->detalhes) {
            if (marca != detalhe.marca || (detalhe.quando && !detalhe.quando(Cedente, dados))) continue;
            if (detalhe.novoTitulo) ListadeBoletos.emplace_back(*this, hoje);
            if (!ListadeBoletos.empty()) detalhe.campos.em(linha, {*Banco, dados, &ListadeBoletos.back()});
            break;
        }
    }
}

} // namespace Boleto
