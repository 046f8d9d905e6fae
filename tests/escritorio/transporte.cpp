// From the quote to the delivery.
#include "escritorio.h"

#include "app/DataModulo.h"
#include "base/clock.h"
#include "pricing/MercadoriaEspecificas.h"

namespace {

const NotaDeTeste::Parte &quemPaga(const NotaDeTeste &nota)
{
    return nota.modFrete == 1 ? nota.destinatario : nota.emitente;
}

} // namespace

Tela::Passo Escritorio::escolheMercadorias(const Carga &carga)
{
    return [=](Tela tipos) {
        auto &janela = tipos.como<TfrmMercadoriaEspecificas>();
        if (!carga.outras.isZero()) { // first the others, and the rest is of the type that pays by itself
            janela.cdsOutrasDisponiveis.locate("COD_TIPO_MERCADORIA", 1);
            janela.Outras.edtValorUnitario.setMoney(carga.outras);
            janela.Outras.edtPeso.setMoney(1);
            janela.Inclui(janela.Outras);
        }
        auto &precos = janela.cdsEspecificasDisponiveis;
        if (carga.tipo && precos.locate("COD_TIPO_MERCADORIA", carga.tipo)) {
            if (precos.flag("COBRAR_POR_VOLUME")) janela.Especiais.edtQuantidade.setMoney(carga.nota.volumes);
            else janela.Especiais.edtValorUnitario.setMoney(janela.ValorCalculo);
            janela.Inclui(janela.Especiais);
        } else {
            if (carga.tipo) janela.cdsOutrasDisponiveis.locate("COD_TIPO_MERCADORIA", carga.tipo);
            janela.Inclui(janela.Outras);
        }
        tipos.grava();
    };
}

NotaDeTeste::Parte Escritorio::parte(const QString &cnpj)
{
    const DataRow cliente = Dados->IB_Frelvano.row(
        "select CLIENTE.*, UF.DESCRICAO as UF from CLIENTE join UF on UF.COD_UF = ENDERECO_ENTREGA_COD_UF "
        "where CNPJ = :cnpj",
        {{"cnpj", cnpj}});
    const auto texto = [&](const QString &coluna) { return cliente[coluna].toString(); };
    const auto endereco = [&](const char *coluna) { return texto(QString("ENDERECO_ENTREGA_") + coluna); };
    return {cnpj,
            texto("RAZAOSOCIAL"),
            texto("NOMEFANTASIA"),
            texto("INSCRICAO"),
            endereco("LOGRADOURO"),
            endereco("NUMERO"),
            {},
            endereco("BAIRRO"),
            endereco("CIDADE_IBGE"),
            endereco("CIDADE"),
            texto("UF"),
            endereco("CEP"),
            texto("TELEFONE1")};
}

Money Escritorio::cota(const Carga &carga)
{
    const NotaDeTeste &nota = carga.nota;
    Money total;
    abre("Transporte.Cotacao", [&](Tela cotacao) {
        cotacao.novo().digita({{"edtCnpj", quemPaga(nota).CNPJCPF},
                               {"SOLICITANTE", "EXPEDIÇÃO"},
                               {"DESTNATARIO", nota.destinatario.xNome},
                               {"edtCodRota", carga.rota},
                               {"edtVolumes", nota.volumes},
                               {"PESO", reais(nota.pesoB)},
                               {"PESO_CUBADO", reais(carga.cubado)},
                               {"VALOR_NF", reais(nota.vNF())},
                               {"CIF_FOB", nota.modFrete == 1 ? "F" : "C"}});
        if (carga.tipo) cotacao.aperta("btnTiposMercadoria", {escolheMercadorias(carga)});
        total = cotacao.aperta("btnCalcular").grava()["VALOR_TOTAL"].value<Money>();
    });
    return total;
}

qint64 Escritorio::pedeColeta(const Carga &carga)
{
    const NotaDeTeste &nota = carga.nota;
    abre("Transporte.Coletas.Cadastrar", [&](Tela coleta) {
        coleta.digita({{"edtCnpj", nota.emitente.CNPJCPF}, {"SOLICITANTE", "EXPEDIÇÃO"}});
        coleta.aperta("btnDestinatariosIncluir", {[&](Tela destino) {
                          destino.digita({{"edtCnpj", nota.destinatario.CNPJCPF},
                                          {"edtChaveNfe", nota.chave()},
                                          {"edtPeso", reais(nota.pesoB)}});
                          destino.grava();
                      }});
        coleta.grava({confirma()});
    });
    return consulta("select NUMERO from PARAMETROS_COLETA").toLongLong();
}

qint64 Escritorio::recebeMercadoria(const Carga &carga)
{
    qint64 numero = 0;
    abre("btnRecebeMercadoria", [&](Tela tela) {
        tela.novo().digita({{"COD_ROTA", carga.rota},
                            {"NF", carga.nota.numero},
                            {"VOLUMES", carga.nota.volumes},
                            {"COD_ESPECIE_MERCADORIA", 2},
                            {"DESTINO", carga.nota.destinatario.xNome}});
        numero = tela.grava()["COD_CTRC"].toLongLong();
    });
    return numero;
}

qint64 Escritorio::digitaConhecimento(const Carga &carga)
{
    carga.nota.gravar("NFe\\IMPORTADAS\\");
    Tela::Passos importa{[&](Tela nfe) { nfe.digita({{"edtChaveNfe", carga.nota.chave()}}).grava(); }};
    if (const NotaDeTeste::Parte &ele = carga.nota.destinatario; // new, and no NF-e tells his tax regime
        ele.IE.toLongLong() > 0
        && consulta("select first 1 1 from CLIENTE where CNPJ starting with :raiz", {{"raiz", ele.CNPJCPF.left(8)}})
               .isNull())
        importa << [](Tela cliente) { cliente.digita({{"CODIGO_REGIME_TRIBUTACAO", 2}}).grava(); };
    qint64 numero = 0;
    abre("btnCTRC", [&](Tela ctrc) {
        carga.recebida ? ctrc.mostra("CODIGO", carga.recebida).edita() : ctrc.novo();
        ctrc.aperta("btnImportar", importa);
        if (carga.rota) ctrc.digita({{"edtCodRota", carga.rota}});
        ctrc.digita({{"edtCodEspecieMercadoria", 2}});
        const bool mesmoEstado = carga.nota.emitente.UF == carga.nota.destinatario.UF;
        ctrc.digita({{"COD_CFOP", mesmoEstado ? 5352 : 6352}});
        if (!carga.cubado.isZero()) ctrc.digita({{"PESO_CUBADO", reais(carga.cubado)}});
        ctrc.aperta("btnTiposMercadoria", {escolheMercadorias(carga)});
        if (carga.complementa) carga.complementa(ctrc);
        numero = ctrc.grava()["CODIGO"].toLongLong();
    });
    return numero;
}

void Escritorio::comConhecimento(qint64 ctrc, const Tela::Passo &passo)
{
    abre("btnCTRC", [&](Tela tela) { passo(tela.mostra("CODIGO", ctrc)); });
}

void Escritorio::altera(qint64 ctrc, const Tela::Valores &valores)
{
    comConhecimento(ctrc, [&](Tela tela) { tela.edita().digita(valores).aperta("btnCalcular").grava(); });
}

void Escritorio::exclui(qint64 ctrc)
{
    comConhecimento(ctrc, [](Tela tela) {
        tela.aperta("BtExcluir", {[](Tela certeza) { certeza.digita({{"edtExcluir", "EXCLUIR"}}).grava(); }});
    });
}

void Escritorio::inutiliza(qint64 numero)
{
    abre("Transporte.CTRC.InutilizarNumeracao", [numero](Tela faixa) {
        faixa.novo().digita({{"CTRC_INICIAL", numero},
                             {"CTRC_FINAL", numero},
                             {"JUSTIFICATIVA", "NUMERO DE UM CTRC QUE FOI EXCLUIDO"}});
        faixa.grava().aperta("btnTransmitir",
                             {[](Tela certeza) { certeza.digita({{"edtExcluir", "EXCLUIR"}}).grava(); }});
    });
}

void Escritorio::transmite(qint64 ctrc)
{
    comConhecimento(ctrc, [](Tela tela) { tela.aperta("btnTransmitirCTe"); });
    exigeCtrc("PROTOCOLO_TRANSMISSAO <> ''", ctrc, "O CT-e não foi autorizado");
}

void Escritorio::cancela(qint64 ctrc, const QString &motivo)
{
    aciona("Transporte.CTRC.Cancelar", {pesquisa("CODIGO", ctrc), [&](Tela tela) { tela.grava({justifica(motivo)}); }});
    exigeCtrc("CANCELADO = 'T'", ctrc, "O CT-e não foi cancelado");
}

qint64 Escritorio::manifesta(const Viagem &viagem)
{
    qint64 numero = 0;
    abre("Transporte.Manifesto.Cadastrar", [&](Tela manifesto) {
        manifesto.novo().digita({{"edtRota", viagem.rota},
                                 {"edtMotorista", viagem.motorista},
                                 {"edtPlaca1", viagem.placa},
                                 {"edtCiot", "123456789012"},
                                 {"edtNcm", "52081100"}});
        for (const qint64 ctrc : viagem.ctrcs) manifesto.digita({{"edtCodCTRC", ctrc}}).aperta("BitBtn5");
        numero = manifesto.grava()["COD_MANIFESTO"].toLongLong();
    });
    for (const qint64 ctrc : viagem.ctrcs)
        exigeCtrc("COD_MANIFESTO is not null", ctrc, "O CT-e ficou fora do manifesto");
    return numero;
}

void Escritorio::comManifesto(qint64 manifesto, const Tela::Passo &passo)
{
    abre("Transporte.Manifesto.Cadastrar", [&](Tela tela) { passo(tela.mostra("COD_MANIFESTO", manifesto)); });
}

void Escritorio::autoriza(qint64 manifesto)
{
    comManifesto(manifesto, [](Tela tela) { tela.aperta("btnTransmitir"); });
    exige("MANIFESTO where COD_MANIFESTO = :numero and PROTOCOLO_TRANSMISSAO <> ''", manifesto,
          "O MDF-e não foi autorizado");
}

void Escritorio::encerra(qint64 manifesto)
{
    comManifesto(manifesto, [](Tela tela) { tela.aperta("cxButton1"); });
    exige("MANIFESTO where COD_MANIFESTO = :numero and PROTOCOLO_ENCERRAMENTO <> ''", manifesto,
          "O MDF-e não foi encerrado");
}

void Escritorio::saiParaEntrega(const Viagem &viagem)
{
    abre("Transporte.ControleDeEntregas.ControleDeSaidaParaEntregas", [&](Tela saida) {
        saida.novo().digita(
            {{"edtDataSaida", Clock::today()}, {"edtMotorista", viagem.motorista}, {"edtPlaca", viagem.placa}});
        for (const qint64 ctrc : viagem.ctrcs) saida.digita({{"edtCodCTRC", ctrc}}).aperta("BitBtn5");
        saida.grava();
    });
}

void Escritorio::confirmaEntrega(const QList<qint64> &ctrcs)
{
    abre("Transporte.ControleDeEntregas.MercadoriasEntreguesPorMotoristas", [&](Tela entregas) {
        entregas.digita({{"edtDataEntrega", diaDaEntrega()}, {"edtFilial", Dados->qrFilial.value("COD_FILIAL")}});
        for (const qint64 ctrc : ctrcs) entregas.digita({{"edtCodCtrc", ctrc}}).aperta("btnAdd");
        entregas.grava();
    });
    for (const qint64 ctrc : ctrcs) exigeCtrc("DATA_ENTREGA is not null", ctrc, "A entrega não foi confirmada");
}
