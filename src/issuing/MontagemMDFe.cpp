#include "issuing/Montagem.h"

#include "base/clock.h"
#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/excecao.h"
#include "issuing/Arquivos.h"
#include "issuing/Comum.h"
#include "issuing/DMCTE.h"
#include "net/mailmessage.h"

#include <QHash>
#include <QRegularExpression>

using namespace mdfe;

namespace {

constexpr auto ufDoCavalo = "MG"; // the register of vehicles has no state

QString Placa(const Linha &manifesto, const QString &coluna)
{
    return manifesto.texto(coluna).toUpper().remove(u'-').remove(u' ');
}

bool MesmaEmpresa(const QString &documento, const QString &outro)
{
    constexpr int cnpj = 14, empresa = 8; // what follows tells its branches apart
    return documento == outro
           || (documento.size() == cnpj && outro.size() == cnpj && documento.left(empresa) == outro.left(empresa));
}

// Empty for a vehicle of the carrier's own, whichever of its branches is registered as the owner.
Tprop Proprietario(const Linha &manifesto, const QString &prefixo, const QString &colunaRNTRC)
{
    const QString documento = manifesto.texto(prefixo + "_CPF");
    if (MesmaEmpresa(SoNumeros(documento), SoNumeros(manifesto.texto("TRANS_CNPJ")))) return {};
    return {documento, manifesto.texto(colunaRNTRC),     manifesto.texto(prefixo + "_NOME", 60),
            "ISENTO",  manifesto.texto(prefixo + "_UF"), TcteProp::tpOutros};
}

Tprop DonoDoCavalo(const Linha &manifesto)
{
    return Proprietario(manifesto, "PROP_VEICULO_PRNCI", "VEICULO_PRINCIPAL_RNTRC");
}

TTransportadorMDFe Transportador(const Tprop &dono)
{
    using enum TTransportadorMDFe;
    QString motivo;
    return dono.CNPJCPF.isEmpty() ? ttNenhum : ValidaCpf(dono.CNPJCPF, motivo) ? ttTAC : ttETC;
}

// The first that the document takes: there is room for one.
QString Email(const QString &daFilial)
{
    static const QRegularExpression aceito("^(?=.{6,60}$)[^@]+@[^@.]+\\.[^@]+$");
    return MailMessage::split(daFilial).filter(aceito).value(0);
}

template <class Veiculo> void Medidas(Veiculo &veiculo, const Linha &manifesto, const QString &prefixo)
{
    veiculo.cInt = manifesto.texto(prefixo + "_CODIGO");
    veiculo.placa = Placa(manifesto, prefixo + "_PLACA");
    veiculo.tara = manifesto.numero(prefixo + "_TARA");
    veiculo.capKG = manifesto.numero(prefixo + "_CAPACIDADE_KG");
    veiculo.capM3 = manifesto.numero(prefixo + "_CAPACIDADE_M3");
    veiculo.tpCar = TcteTipoCarroceria::tcNaoAplicavel;
}

void Veiculos(Trodo &rodo, const Linha &manifesto)
{
    TveicTracao &cavalo = rodo.veicTracao;
    Medidas(cavalo, manifesto, "VEICULO_PRINCIPAL");
    cavalo.tpRod = TcteTipoRodado::trOutros;
    cavalo.UF = ufDoCavalo;
    cavalo.prop = DonoDoCavalo(manifesto);
    cavalo.condutor.New() = {manifesto.texto("CONDUTOR_NOME", 60), SoNumeros(manifesto.texto("CONDUTOR_CPF"))};

    if (manifesto.texto("REBOQUE_PLACA").isEmpty()) return;
    TveicReboqueCollectionItem &reboque = rodo.veicReboque.New();
    Medidas(reboque, manifesto, "REBOQUE");
    reboque.UF = manifesto.texto("PROP_VEICULO_REBOQUE_UF");
    reboque.prop = Proprietario(manifesto, "PROP_VEICULO_REBOQUE", "REBOQUE_RNTRC");
}

void Agencia(TinfANTT &antt, const Linha &manifesto, const QString &RNTRC)
{
    const QString transportadora = SoNumeros(manifesto.texto("TRANS_CNPJ"));
    antt.RNTRC = RNTRC;
    antt.infContratante.New().CNPJCPF = transportadora;
    if (const QString ciot = manifesto.texto("CIOT").trimmed(); !ciot.isEmpty())
        antt.infCIOT.New() = {ciot, transportadora};

    // The authority looks the supplier up among those who may sell vouchers. A payer is named only beside the carrier.
    const TdispCollectionItem vale{.CNPJForn = SoNumeros(manifesto.texto("VALE_PEDAGIO_CNPJ")),
                                   .CNPJPg = {},
                                   .nCompra = manifesto.texto("VALE_PEDAGIO_COMPROVANTE").trimmed(),
                                   .vValePed = manifesto.valor("VALE_PEDAGIO_VALOR")};
    if (vale != TdispCollectionItem()) antt.valePed.disp.New() = vale; // whoever typed a part of it means all
}

// With a single bill, or a self-employed carrier's lorry, the authority wants to know who pays the freight, and into
// which bank.
void Pagamentos(TinfANTT &antt, const DadosDoMDFe &dados)
{
    if (!dados.banco) return;
    for (const Linha &frete : dados.fretes) {
        const bool doExterior = frete.texto("TIPO_CADASTRO") == u"E";
        TinfPagCollectionItem &pagamento = antt.infPag.New();
        pagamento.xNome = frete.texto("RAZAOSOCIAL", 60);
        (doExterior ? pagamento.idEstrangeiro : pagamento.CNPJCPF) =
            doExterior ? "EXTERIOR" : SoNumeros(frete.texto("CNPJ"));
        pagamento.indAltoDesemp = pagamento.indAntecipaAdiant = TIndicador::tiNao;
        pagamento.vContrato = frete.valor("VALOR_TOTAL");
        pagamento.Comp.push_back({TComp::tcFrete, pagamento.vContrato, {}});
        pagamento.infBanc.codBanco = InteiroComZeros(dados.banco.numero("COD_BANCO"), 3);
        pagamento.infBanc.codAgencia = dados.banco.texto("AGENCIA").trimmed();
    }
}

void Identificacao(TIde &ide, const DadosDoMDFe &dados)
{
    using enum TdfeTipoEmissao;
    static const QHash<QString, TdfeTipoEmissao> emissoes{
        {"CONTINGENCIA", teContingencia}, {"SCAN", teSCAN}, {"DPEC", teDPEC}, {"FSDA", teFSDA}};
    const Linha &manifesto = dados.manifesto;
    ide.cUF = manifesto.numero("TRANS_END_COD_UF");
    ide.tpEmit = TTpEmitenteMDFe::teTransportadora;
    ide.modelo = manifesto.texto("MODELO");
    ide.serie = manifesto.numero("SERIE");
    ide.nMDF = int(dados.numero);
    // One that a restored database has lost may have had this number: its key must not pass for this one's.
    const QString chave = manifesto.texto("CHAVE_ACESSO");
    ide.cMDF = Arquivos::EhChave(chave) ? CodigoNumericoDaChave(chave) : CodigoNumericoAleatorio(ide.nMDF);
    ide.modal = TModalMDFe::moRodoviario;
    ide.tpEmis = emissoes.value(manifesto.texto("TIPO_EMISSAO"), teNormal);
    ide.dhEmi = std::min(manifesto.data("DATA_VIAGEM"), Clock::today()).startOfDay(); // no day that is still to come
    ide.procEmi = TdfeProcessoEmissao::peAplicativoContribuinte;
    ide.verProc = versaoDoEmissor;
    ide.UFIni = manifesto.texto("UF_INICIO_DESCRICAO");
    ide.UFFim = manifesto.texto("UF_FIM_DESCRICAO");
    ide.infMunCarrega.New() = {manifesto.numero("COD_MUNICIPIO_CARREGAMENTO"),
                               manifesto.texto("NOME_MUNICIPIO_CARREGAMENTO", 60)};
    for (const Linha &estado : dados.percurso) ide.infPercurso.New().UFPer = estado.texto("UF");
}

// One on security paper travels before the authority has it.
bool Autorizado(const Linha &ctrc)
{
    return !ctrc.texto("PROTOCOLO_TRANSMISSAO").trimmed().isEmpty()
           || EmitidoEm(TdfeTipoEmissao::teFSDA, ctrc.texto("CHAVE_ACESSO"));
}

void Documentos(TinfMunDescargaCollectionItem &descarga, const DadosDoMDFe &dados)
{
    descarga.cMunDescarga = dados.manifesto.numero("COD_MUNICIPIO_DESCARREGAMENTO");
    descarga.xMunDescarga = dados.manifesto.texto("NOME_MUNICIPIO_DESCARREGAMENTO", 60);
    const QString placa = Placa(dados.manifesto, "VEICULO_PRINCIPAL_PLACA");
    for (const Linha &ctrc : dados.ctrcs) {
        TinfCTeCollectionItem &documento = descarga.infCTe.New();
        documento.chCTe = ctrc.texto("CHAVE_ACESSO");
        if (!Autorizado(ctrc))
            throw EBrMDFeException(
                QStringLiteral("O CTRC %1 ainda não tem CT-e autorizado.\nTransmita-o, ou tire-o do manifesto.")
                    .arg(ctrc.texto("CODIGO")));
        TinfUnidTranspCollectionItem &veiculo = documento.infUnidTransp.New();
        veiculo.tpUnidTransp = TdfeUnidTransp::utRodoTracao;
        veiculo.idUnidTransp = placa;
        veiculo.qtdRat = 1;
        veiculo.infUnidCarga.New() = {TdfeUnidCarga::ucOutros, ctrc.texto("CODIGO"), {}, 1};
    }
}

void Carga(TMDFe &MDFe, const DadosDoMDFe &dados)
{
    const Linha &manifesto = dados.manifesto;
    MDFe.prodPred.tpCarga = TCarga::tcCargaGeral;
    MDFe.prodPred.xProd = "Produtos Diversos";
    if (dados.ctrcs.size() == 1) {
        MDFe.prodPred.NCM = SoNumeros(dados.NCM);
        MDFe.prodPred.infLocalCarrega.CEP = manifesto.numero("CEP_CARREGAMENTO");
        MDFe.prodPred.infLocalDescarrega.CEP = manifesto.numero("CEP_DESCARREGAMENTO");
    }
    MDFe.tot.qCTe = manifesto.numero("QTD_CTRC");
    MDFe.tot.vCarga = manifesto.valor("CARGA_VALOR_TOTAL");
    MDFe.tot.cUnid = TUnidMed::uKG;
    MDFe.tot.qCarga = manifesto.valor("CARGA_PESO_TOTAL");

    const QString seguradora = manifesto.texto("SEGURADORA_NOME", 30);
    if (seguradora.isEmpty()) return; // the schema takes no insurance without an insurer
    TSegCollectionItem &seguro = MDFe.seg.New();
    seguro.respSeg = TRspSegMDFe::rsEmitente;
    seguro.xSeg = seguradora;
    seguro.CNPJ = manifesto.texto("SEGURADORA_CNPJ");
    seguro.nApol = manifesto.texto("SEGURADORA_APOLICE");
    seguro.aver.New().nAver = "00";
}

} // namespace

Linha LeManifesto(qint64 cod_manifesto, qint64 cod_filial)
{
    Linha manifesto =
        LeLinha("select * from PROC_MDFE(:numero, :filial)", {{"numero", cod_manifesto}, {"filial", cod_filial}});
    if (!manifesto)
        throw EBrMDFeException(
            QStringLiteral("Manifesto eletrônico %1 da filial %2 não encontrado").arg(cod_manifesto).arg(cod_filial));
    return manifesto;
}

DadosDoMDFe LeDadosDoMDFe(qint64 cod_manifesto, qint64 cod_filial)
{
    const Linha manifesto = LeManifesto(cod_manifesto, cod_filial);
    const QVariantMap chave{{"numero", cod_manifesto}, {"filial", cod_filial}, {"modelo", manifesto["MODELO"]}};
    DadosDoMDFe dados{
        cod_manifesto, manifesto,
        LeLinhas("select CODIGO, COD_FILIAL, CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO from CTRC "
                 "where COD_MANIFESTO = :numero "
                 "and COD_FILIAL_MANIFESTO = :filial and MODELO_MANIFESTO = :modelo and MODELO = 57 "
                 "order by CODIGO + 0, COD_FILIAL",
                 chave),
        LeLinhas("select UF from MANIFESTO_PERCURSO where COD_MANIFESTO = :numero and COD_FILIAL = :filial "
                 "and MODELO = :modelo order by COD_MAN_PERCURSO",
                 chave),
        LeLinha("select RNTRC from FILIAL where COD_FILIAL = :filial", {{"filial", cod_filial}}).texto("RNTRC")};
    if (dados.ctrcs.size() == 1) {
        const Linha &ctrc = dados.ctrcs.front();
        dados.NCM = manifesto.texto("NCM").trimmed();
        if (dados.NCM.isEmpty()) dados.NCM = TDMCTE::NFe_NcmDoCtrc(ctrc.numero("CODIGO"), ctrc.numero("COD_FILIAL"));
    } else if (Transportador(DonoDoCavalo(manifesto)) != TTransportadorMDFe::ttTAC) return dados;
    dados.fretes = LeLinhas("select P.CNPJ, P.RAZAOSOCIAL, P.TIPO_CADASTRO, sum(C.VALOR_TOTAL) as VALOR_TOTAL "
                            "from CTRC C join CLIENTE P on P.COD_CLIENTE = C.COD_PAGADOR "
                            "where C.COD_MANIFESTO = :numero and C.COD_FILIAL_MANIFESTO = :filial "
                            "and C.MODELO_MANIFESTO = :modelo and C.MODELO = 57 group by 1, 2, 3 order by 1, 2",
                            chave);
    dados.banco = LeLinha("select first 1 COD_BANCO, AGENCIA from CONVENIO_COBRANCA "
                          "where STATUS = 'T' and COD_BANCO > 0 and AGENCIA > '' order by COD_CONVENIO");
    return dados;
}

void MDFe_Montar(TMDFe &MDFe, const DadosDoMDFe &dados)
{
    const Linha &manifesto = dados.manifesto;
    Identificacao(MDFe.Ide, dados);
    MDFe.emit_.CNPJCPF = manifesto.texto("TRANS_CNPJ");
    MontaEmitente(MDFe.emit_, manifesto);
    MDFe.emit_.enderEmit.email = Email(manifesto.texto("TRANS_EMAIL"));
    MDFe.rodo.RNTRC = manifesto.texto("VEICULO_PRINCIPAL_RNTRC");
    Agencia(MDFe.rodo.infANTT, manifesto, dados.RNTRC);
    Pagamentos(MDFe.rodo.infANTT, dados);
    Veiculos(MDFe.rodo, manifesto);
    MDFe.Ide.tpTransp = Transportador(MDFe.rodo.veicTracao.prop);
    Documentos(MDFe.infDoc.infMunDescarga.New(), dados);
    Carga(MDFe, dados);
}
