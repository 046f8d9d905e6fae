// Reading a return file: which it is, whose it is, and its titles. Whatever goes wrong leaves the component as it was.
#include "base/ansi.h"
#include "base/clock.h"
#include "base/paths.h"
#include "base/rotinas.h"
#include "boleto/BrBoleto.h"
#include "boleto/leiaute.h"

#include <QFile>
#include <QFileInfo>

#include <utility>

namespace Boleto {

namespace {

// Lines end with CR LF, LF or CR. Blank ones don't count, nor do the marks that DOS ended texts with, also between the
// files of two days, and the one that an editor puts before them.
std::vector<QByteArrayView> linhasDe(QByteArrayView texto)
{
    if (texto.startsWith("\xEF\xBB\xBF")) texto = texto.sliced(3);
    std::vector<QByteArrayView> linhas;
    for (qsizetype de = 0, ate; de < texto.size(); de = ate + 1) {
        for (ate = de; ate < texto.size() && !QByteArrayView("\r\n\x1a").contains(texto[ate]);) ++ate;
        const QByteArrayView linha = texto.sliced(de, ate - de);
        if (!linha.trimmed().isEmpty()) linhas.push_back(linha);
    }
    return linhas;
}

// The lines of a return file, each at the width of its layout: banks drop blanks at the end, or add some.
class Arquivo
{
public:
    Arquivo(const QByteArray &conteudo, const QString &nome) : m_linhas(linhasDe(conteudo)), m_nome(nome)
    {
        if (m_linhas.empty())
            throw EBrBoletoException(
                QStringLiteral("O Arquivo de Retorno:\r\n%1\r\nestá vazio.\r\n Não há dados para processar").arg(nome));
        const QByteArrayView primeira = m_linhas.front();
        const auto escrito = primeira.trimmed().size();
        if (primeira.startsWith("02RETORNO") && escrito <= 400) largura = 400;
        else if (escrito > 142 && escrito <= 240 && primeira[7] == '0' && primeira[142] == '2') largura = 240;
        else if (primeira.size() == 240 || primeira.size() == 400)
            recusa(QStringLiteral("Não é um arquivo de Retorno de cobrança com layout CNAB%1").arg(primeira.size()));
        else recusa(QStringLiteral("Não é um arquivo de  Retorno de cobrança CNAB240 ou CNAB400"));
        exigeFim(linhas() - 1);
        if (largura == 400) {
            exigeNumeracao();
        } else {
            exigeLotesDeUmSo();
            exigeSegmentos();
        }
    }

    int largura = 0;
    size_t linhas() const { return m_linhas.size(); }
    char registro(size_t i) const { return em(i, largura == 240 ? 8 : 1); } // '0' is a header, '9' a trailer
    char marca(size_t i) const { return largura == 400 ? registro(i) : registro(i) == '3' ? em(i, 14) : ' '; }
    int banco(size_t i) const { return linha(i).mid(largura == 240 ? 0 : 76, 3).toInt(); }

    QString linha(size_t i) const
    {
        QString texto = Ansi::decode(m_linhas[i]);
        if (!QStringView(texto).mid(largura).trimmed().isEmpty())
            recusa(QStringLiteral("A linha %1 tem %2 caracteres.").arg(i + 1).arg(texto.size()));
        texto.resize(largura, u' ');
        return texto;
    }

    void le(size_t i, const Leitura &campos, Destino destino) const
    {
        const QString texto = linha(i);
        destino.fim = texto.constData() + std::min<qsizetype>(m_linhas[i].size(), largura);
        try {
            campos.em(texto, destino);
        } catch (const EBrBoletoException &e) {
            recusa(QStringLiteral("Linha %1: %2").arg(i + 1).arg(e.message()));
        }
    }

    // What the header at this line, and the line after it, say about the payee.
    DadosRetorno dono(size_t i, const LeiauteRetorno &leiaute, const TBrBancoClass &banco) const
    {
        DadosRetorno dados;
        le(i, leiaute.arquivo, {banco, dados});
        if (registro(i + 1) != '9') le(i + 1, leiaute.segundaLinha, {banco, dados});
        return dados;
    }

    // A line of 400 ends with its number. Where lines or a part of one are lost, so is a payment, or another title gets
    // it. Some banks number the header only, and drop the blanks. Each day's file may begin anew, or go on.
    void exigeNumeracao() const
    {
        const bool comNumeros = em(0, 400) != ' ';
        for (int i = 0, esperado = 0; i < int(linhas()); ++i) {
            const QString texto = linha(i);
            const int numero = texto.trimmed().right(6).toInt();
            const bool inteira = texto.back() != u' ', cortada = comNumeros && !inteira && registro(i) != '9';
            esperado = registro(i) != '0' ? esperado + 1 : inteira ? std::max(numero, 1) : 1;
            if (inteira && numero > esperado)
                recusa(QStringLiteral("Faltam linhas antes da linha %1.").arg(i + 1));
            if (cortada && numero > 0 && numero <= esperado)
                recusa(QStringLiteral("Linha %1: A linha está cortada.").arg(i + 1));
        }
    }

    // The header of each batch has the payee's document.
    void exigeLotesDeUmSo() const
    {
        qint64 primeiro = 0;
        for (size_t i = 1; i < linhas(); ++i) {
            const qint64 documento = registro(i) == '1' ? linha(i).mid(18, 15).toLongLong() : 0;
            if (!primeiro) primeiro = documento;
            else if (documento && documento != primeiro) recusaOutroCedente(i);
        }
    }

    // What was paid stands in the segment U after a segment T. One that lost its T would go to the title before it.
    void exigeSegmentos() const
    {
        size_t t = 0; // the line of the last title
        bool comValores = false;
        for (size_t i = 1; i < linhas(); ++i) {
            if (marca(i) == 'U' && t && std::exchange(comValores, true))
                recusa(QStringLiteral("Linha %1: Falta o segmento T deste título.").arg(i + 1));
            if (marca(i) != 'T' && registro(i) != '9') continue;
            if (t && !comValores && liquidacao(t))
                recusa(QStringLiteral("Linha %1: Falta o segmento U deste título.").arg(t + 1));
            t = marca(i) == 'T' ? i : 0;
            comValores = false;
        }
    }

    void exigeFim(size_t i) const
    {
        if (!i || registro(i) != '9')
            recusa(QStringLiteral("O arquivo de retorno está incompleto: falta o registro final."));
    }
    [[noreturn]] void recusaOutroCedente(size_t i) const
    {
        recusa(QStringLiteral("Na linha %1 começa o retorno de outro cedente.").arg(i + 1));
    }
    [[noreturn]] void recusa(const QString &porque) const
    {
        throw EBrBoletoException(m_nome + QStringLiteral("\r\n") + porque);
    }

private:
    char em(size_t i, int posicao) const { return m_linhas[i].size() < posicao ? ' ' : m_linhas[i][posicao - 1]; }
    bool liquidacao(size_t i) const
    {
        return (em(i, 16) == '0' && em(i, 17) == '6') || (em(i, 16) == '1' && em(i, 17) == '7');
    }

    std::vector<QByteArrayView> m_linhas;
    QString m_nome;
};

bool mesmoCedente(const DadosRetorno &um, const DadosRetorno &outro)
{
    using D = DadosRetorno;
    for (const auto dado : {&D::CNPJCPF, &D::CodigoCedente, &D::Convenio, &D::Agencia, &D::Conta})
        if (!(um.*dado).isEmpty() && !(outro.*dado).isEmpty() && um.*dado != outro.*dado) return false;
    return true;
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
    const Arquivo arquivo(conteudo, NomeArqRetorno);
    Antes antes(*this);
    LayoutRemessa = arquivo.largura == 240 ? c240 : c400;
    const int banco = arquivo.banco(0);
    if (banco != Banco->Numero && (banco != Banco->NumeroCorrespondente || !banco)) {
        if (!LeCedenteRetorno)
            throw EBrBoletoException(QStringLiteral("Arquivo de retorno de banco diferente do Cedente"));
        antes.banco.setTipoCobranca(GetTipoCobranca(banco));
        Banco.troca(antes.banco);
        antes.trocou = true;
    }
    const LeiauteRetorno *leiaute = LayoutRemessa == c240 ? Banco->retorno240 : Banco->retorno400;
    if (!leiaute)
        arquivo.recusa(QStringLiteral("O retorno CNAB%1 do banco %2 não está implementado.")
                           .arg(arquivo.largura)
                           .arg(Banco->Nome));

    const DadosRetorno primeiro = arquivo.dono(0, *leiaute, *Banco);
    if (LeCedenteRetorno) preencheCedente(Cedente, primeiro);

    const QDate hoje = Clock::today();
    DadosRetorno dados;
    size_t anteriores = 0; // titles of the returns before this one: a file may hold those of several days
    for (size_t i = 0; i + 1 < arquivo.linhas(); ++i) {
        if (arquivo.registro(i) == '0') {
            if (i) arquivo.exigeFim(i - 1);
            dados = arquivo.dono(i, *leiaute, *Banco);
            if (arquivo.banco(i) != banco || !mesmoCedente(primeiro, dados)) arquivo.recusaOutroCedente(i);
            if (!LeCedenteRetorno && leiaute->confere) leiaute->confere(*Banco, dados);
            anteriores = ListadeBoletos.size();
        }
        for (const Detalhe &detalhe : leiaute->detalhes) {
            if (arquivo.marca(i) != detalhe.marca || (detalhe.quando && !detalhe.quando(Cedente, dados))) continue;
            if (detalhe.novoTitulo) ListadeBoletos.emplace_back(*this, hoje);
            if (ListadeBoletos.size() > anteriores)
                arquivo.le(i, detalhe.campos, {*Banco, dados, &ListadeBoletos.back()});
            break;
        }
    }
    NumeroArquivo = primeiro.NumeroArquivo;
    DataArquivo = primeiro.DataArquivo;
    DataCreditoLanc = primeiro.DataCreditoLanc;
    antes.lido = true;
}

} // namespace Boleto
