#include "base/clock.h"
#include "base/municipalities.h"
#include "base/rotinas.h"
#include "fiscal/arquivos/EscritorSped.h"
#include "issuing/Telefone.h"

using namespace Sped;

namespace {

const QString brasil = "1058";

// A town without tax must still be declared, and the authority takes no zero.
constexpr Money valorSemImposto = Money::fromCents(110);

// The address of a row, within the widths of the layout.
void endereco(auto &registro, const Linhas &linha)
{
    registro.ENDERECO = linha.texto("LOGRADOURO").left(60);
    registro.NUM = linha.texto("PORTA").left(10);
    registro.COMPL = linha.texto("COMPLEMENTO").left(60);
    registro.BAIRRO = linha.texto("BAIRRO").left(60);
}

void contato(auto &registro, const Linhas &linha, const char *telefone, const char *fax)
{
    registro.CEP = SoNumeros(linha.texto("CEP"));
    registro.FONE = Telefone(linha.texto(telefone)).right(11);
    registro.FAX = Telefone(linha.texto(fax)).right(11);
    registro.EMAIL = linha.texto("EMAIL").left(255);
}

// As the state's table of added value calls it.
QString codigoDoFrete(const QString &uf)
{
    return uf == u"SP" ? "SPDIPAM23" : uf == u"MG" ? "Prestacao_de_Servico_de_Transporte_Rodoviario" : "000001";
}

} // namespace

QString EscritorSped::colunasDoEndereco(const char *inicio)
{
    return QStringLiteral(" %1LOGRADOURO as LOGRADOURO, %1NUMERO as PORTA, %1COMPLEMENTO as COMPLEMENTO, "
                          "%1BAIRRO as BAIRRO, %1CEP as CEP, %1CIDADE_IBGE as IBGE ")
        .arg(inicio);
}

void GeraArquivoSped(const QString &arquivo, const Periodo &periodo, bool retificadora, const Apuracao &apuracao,
                     Geracao &geracao)
{
    EscritorSped(periodo, retificadora, geracao).gera(arquivo, apuracao);
}

EscritorSped::EscritorSped(const Periodo &periodo, bool retificadora, Geracao &geracao)
    : m_periodo(periodo), m_retificadora(retificadora), m_geracao(geracao),
      m_filial("select E.*, E.NUMERO as PORTA from" + filialDoPeriodo, periodo.parametros())
{
    m_filial.proxima();
}

void EscritorSped::gera(const QString &arquivo, const Apuracao &apuracao)
{
    sped.DT_INI = m_periodo.inicio;
    sped.DT_FIN = m_periodo.fim;
    sped.Arquivo = arquivo;
    sped.OnError = [this](const QString &falha) { m_geracao.pendencias << falha.simplified(); };
    sped.IniciaGeracao();

    empresa();
    contador();
    clientes();
    valorAdicionado();
    entradas();
    conhecimentos();
    m_geracao.confere(m_periodo);
    imposto(apuracao);
    sped.novo<RegistroH005>().DT_INV = m_periodo.fim;
    sped.SaveFileTXT();
}

void EscritorSped::empresa()
{
    if (m_periodo.fim.year() > ultimoAnoConhecido)
        m_geracao.pendencias << QStringLiteral("Esta versão do programa conhece o leiaute do SPED até o de %1, que foi "
                                               "usado. Atualize o programa.")
                                    .arg(ultimoAnoConhecido);
    auto &r0000 = sped.novo<Registro0000>();
    r0000.COD_VER = VersaoDoAno(m_periodo.fim.year());
    r0000.COD_FIN = m_retificadora ? raSubstituto : raOriginal;
    r0000.NOME = m_filial.texto("RAZAO_SOCIAL").left(100);
    r0000.CNPJ = m_filial.texto("CNPJ");
    r0000.UF = m_filial.texto("UF");
    r0000.IE = SoNumeros(m_filial.texto("INSCRICAO"));
    r0000.COD_MUN = m_filial["ENDERECO_CIDADE_IBGE"].toInt();
    r0000.IND_PERFIL = pfPerfilB;
    r0000.IND_ATIV = atOutros;

    auto &r0005 = sped.novo<Registro0005>();
    r0005.FANTASIA = m_filial.texto("APELIDO").left(60);
    endereco(r0005, m_filial);
    contato(r0005, m_filial, "TELEFONE1", "TELEFONE2");
}

void EscritorSped::contador()
{
    Linhas contador("select RAZAO_SOCIAL, CPF, CRC, CNPJ, TELEFONE, FAX, EMAIL," + colunasDoEndereco("ENDERECO_")
                        + "from CONTABILIDADE where FILIAL = :filial and DATA_FIM is null "
                          "order by COD_CONTABILIDADE desc",
                    {{"filial", m_periodo.filial}});
    if (!contador.proxima()) return;
    auto &r0100 = sped.novo<Registro0100>();
    r0100.NOME = contador.texto("RAZAO_SOCIAL").left(100);
    r0100.CPF = SoNumeros(contador.texto("CPF"));
    r0100.CRC = contador.texto("CRC").left(15);
    const QString documento = SoNumeros(contador.texto("CNPJ"));
    if (documento.size() == 14) r0100.CNPJ = documento;
    else if (r0100.CPF.isEmpty()) r0100.CPF = documento; // he has no firm, and the register takes his CPF there
    r0100.COD_MUN = contador["IBGE"].toInt();
    endereco(r0100, contador);
    contato(r0100, contador, "TELEFONE", "FAX");
}

void EscritorSped::clientes()
{
    m_geracao.etapa("REGISTRO 150 – Clientes ", 0);
    Linhas cliente("select S.COD_CLIENTE as CODIGO, P.NOME, P.TIPO_CADASTRO, P.CNPJ, P.INSCRICAO, P.COD_BACEN,"
                       + colunasDoEndereco("P.") + R"(
                   from CLIENTES_SPED(:inicio, :fim, :filial) S
                   left join PARTE_DO_CTRC(S.COD_CTRC, :filial, S.COD_CLIENTE) P on true)",
                   m_periodo.parametros());
    for (; cliente.proxima(); m_geracao.passo()) {
        if (cliente.texto("TIPO_CADASTRO") != u"E") {
            noBrasil(cliente);
            continue;
        }
        auto &r0150 = participante(cliente);
        r0150.COD_PAIS = cliente.texto("COD_BACEN");
        r0150.COD_MUN = Municipality::abroad;
    }
}

Registro0150 &EscritorSped::participante(const Linhas &pessoa)
{
    auto &r0150 = sped.novo<Registro0150>();
    r0150.COD_PART = pessoa.texto("CODIGO");
    r0150.NOME = pessoa.texto("NOME").left(100);
    r0150.IE = SoNumeros(pessoa.texto("INSCRICAO"));
    endereco(r0150, pessoa);
    return r0150;
}

void EscritorSped::noBrasil(const Linhas &pessoa)
{
    auto &r0150 = participante(pessoa);
    r0150.COD_PAIS = brasil;
    const QString documento = SoNumeros(pessoa.texto("CNPJ"));
    (documento.size() == 14 ? r0150.CNPJ : r0150.CPF) = documento;
    r0150.COD_MUN = pessoa["IBGE"].toInt();
}

void EscritorSped::unidade(const QString &sigla)
{
    if (sped.localiza(&Registro0190::UNID, sigla)) return;
    auto &r0190 = sped.novo<Registro0190>();
    r0190.UNID = sigla;
    r0190.DESCR = "Descricao " + sigla;
}

// Block 1: the tax by the town where the load was collected, from which it is taken back, too. Only those of the
// branch's own state may stand there.
void EscritorSped::valorAdicionado()
{
    const QString frete = codigoDoFrete(m_filial.texto("UF")), estado = m_filial.texto("ENDERECO_CIDADE_IBGE").left(2);
    bool algum = false;
    Linhas cidade(R"(
        select IBGE, sum(ICMS) as TOTAL_ICMS
        from (select C.COD_IBGE_CIDADE_COLETA as IBGE, C.VALOR_ICMS as ICMS, 1 as FRETES
              from CTRC C where C.TIPO_CTRC is distinct from 'ANULAÇÃO' and)"
                      + conhecimentosQueValem + R"(
              union all
              select O.COD_IBGE_CIDADE_COLETA, -O.VALOR_ICMS, -1
              from CTRC C)"
                      + queEleAnula + "where O.CODIGO > 0 and" + conhecimentosQueValem + R"()
        group by 1 having sum(ICMS) > 0 or sum(FRETES) > 0)",
                  m_periodo.parametros());
    while (cidade.proxima()) {
        if (estado.isEmpty() || !cidade.texto("IBGE").startsWith(estado)) continue;
        auto &r1400 = sped.novo<Registro1400>();
        r1400.COD_ITEM = frete;
        r1400.MUN = cidade.texto("IBGE");
        r1400.VALOR = cidade.valor("TOTAL_ICMS") > 0 ? cidade.valor("TOTAL_ICMS") : valorSemImposto;
        algum = true;
    }

    auto &r = sped.novo<Registro1010>();
    r.IND_EXP = r.IND_CCRF = r.IND_COMB = r.IND_USINA = r.IND_EE = r.IND_CART = r.IND_FORM = r.IND_AER = "N";
    r.IND_GIAF1 = r.IND_GIAF3 = r.IND_GIAF4 = r.IND_REST_RESSARC_COMPL_ICMS = "N";
    r.IND_VA = algum ? "S" : "N";
    if (!algum) return;

    unidade("UN");
    auto &r0200 = sped.novo<Registro0200>();
    r0200.COD_ITEM = frete;
    r0200.DESCR_ITEM = "FRETE";
    r0200.UNID_INV = "UN";
    r0200.TIPO_ITEM = tiMercadoriaRevenda;
    r0200.COD_GEN = "30";
    r0200.ALIQ_ICMS = Money(12);
}

void EscritorSped::imposto(const Apuracao &apuracao)
{
    const QString uf = m_filial.texto("UF");
    const Money devido = apuracao.Recolher();
    auto &e100 = sped.novo<RegistroE100>();
    e100.DT_INI = m_periodo.inicio;
    e100.DT_FIN = m_periodo.fim;

    auto &e110 = sped.novo<RegistroE110>();
    e110.VL_TOT_DEBITOS = apuracao.TotalImposto_CTRC;
    e110.VL_ESTORNOS_CRED = apuracao.EstornoCredito;
    e110.VL_TOT_CREDITOS = apuracao.Entradas;
    e110.VL_TOT_AJ_CREDITOS = apuracao.Outros_Creditos + apuracao.EstornoDebito;
    e110.VL_SLD_APURADO = e110.VL_ICMS_RECOLHER = devido;
    e110.VL_SLD_CREDOR_TRANSPORTAR = apuracao.CredorSeguinte();

    const auto ajuste = [this](const QString &codigo, const char *descricao, Money valor) {
        if (valor <= 0) return;
        auto &e111 = sped.novo<RegistroE111>();
        e111.COD_AJ_APUR = codigo;
        e111.DESCR_COMPL_AJ = descricao;
        e111.VL_AJ_APUR = valor;
    };
    const QString outros = uf + "029999";
    ajuste(uf == u"SP" ? "SP020709" : outros, "OUTROS CRÉDITOS", apuracao.Outros_Creditos);
    ajuste(outros, "DEDUÇÕES DO IMPOSTO APURADO", apuracao.EstornoDebito);
    ajuste(uf + "019999", "ESTORNO DE CRÉDITOS", apuracao.EstornoCredito);

    auto &e116 = sped.novo<RegistroE116>();
    e116.COD_OR = "000";
    e116.VL_OR = devido;
    e116.DT_VCTO = Clock::today();
    e116.COD_REC = uf == u"MG" ? "1206" : "046-2";
    e116.NUM_PROC = "10";
    e116.IND_PROC = opSefaz;
    e116.PROC = "IMPOSTO A RECOLHER";
    e116.MES_REF = m_periodo.inicio.toString("MMyyyy");
}
