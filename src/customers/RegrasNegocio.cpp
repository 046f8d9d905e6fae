#include "customers/RegrasNegocio.h"

#include "app/Contador.h"
#include "app/forms/OutraTela.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "customers/CadCliente.h"
#include "customers/ResumoColeta.h"

namespace {

bool nenhumaColetaDepoisDe(QDate data)
{
    const QVariant ultima =
        Dados->IB_Frelvano.value("select max(DATA) from COLETAS where DATA > :data", {{"data", data}});
    if (ultima.isNull()) return true;
    Message::warning("A data da coleta não pode ser menor que a data da última gerada.\r\n"
                     + DataParaTexto(ultima.toDate()) + "\r\nVerifique a data da coleta.");
    return false;
}

bool nenhumaColetaHoje(const QString &codCliente)
{
    Query coletas(Dados->IB_Frelvano);
    coletas
        .select("select first 1 C.DATA, C.HORA, C.SOLICITANTE, CARGA.PESO, CARGA.DESTINATARIO, CARGA.TIPO_MERCADORIA, "
                "CARGA.ROTA from COLETAS C left join PROC_CARGA_COLETA(C.COD_COLETA, C.COD_FILIAL) CARGA on true "
                "where C.COD_FILIAL = :filial and C.COD_CLIENTE = :cliente and C.DATA = :hoje "
                "order by C.COD_COLETA desc")
        .parameter("filial", Dados->qrFilial.value("COD_FILIAL"))
        .parameter("cliente", codCliente)
        .parameter("hoje", Clock::today())
        .open();
    if (coletas.isEmpty()) return true;
    Message::warning(
        "Já existe uma coleta para este cliente nesta mesma data.\r\nConfirme os dados para evitar duplicidades.");
    return TfrmResumoColeta(coletas).exec() == QDialog::Accepted;
}

} // namespace

bool TfrmRegrasNegocio::VerificaStatusCliente(const QString &codCliente)
{
    const QVariant permite =
        Dados->IB_Frelvano.value("select STATUS_CLIENTE.PERMITE_COLETA from CLIENTE "
                                 "join STATUS_CLIENTE on STATUS_CLIENTE.COD_STATUS = CLIENTE.COD_STATUS "
                                 "where CLIENTE.COD_CLIENTE = :cliente",
                                 {{"cliente", codCliente}});
    if (permite.toString() == u"T") return true;
    Message::warning("O status atual deste cliente não permite\r\nlançamentos de coletas de mercadoria");
    return false;
}

bool TfrmRegrasNegocio::VerificaColeta(const QString &tipo, const QString &codCliente, QDate data)
{
    if (tipo == u"DATA") return nenhumaColetaDepoisDe(data.isValid() ? data : Clock::today());
    return tipo != u"CLIENTE" || nenhumaColetaHoje(codCliente);
}

bool TfrmRegrasNegocio::VerificarCadastro(QDate ultimaMovimentacao)
{
    Query &parametros = Dados->tbParametro_Coleta;
    if (!parametros.isActive()) parametros.open();
    const qint64 dias = parametros.integer("DIAS_REVER_CADASTRO");
    if (!ultimaMovimentacao.isValid() || dias == 0 || ultimaMovimentacao > Clock::today().addDays(-dias)) return false;
    Message::warning(
        QStringLiteral("Este cliente já está há mais de %1 dias sem movimentação.\r\nReveja seus dados cadastrais.")
            .arg(dias));
    return true;
}

// The branches run each other's updates, in any order: the later day stays.
void TfrmRegrasNegocio::RegistraMovimentacao(const QVariant &codCliente, const QVariant &outroCliente)
{
    SeLivre([&] {
        Dados->script.execute("update CLIENTE set ULTIMA_MOVIMENTACAO = "
                              "maxvalue(coalesce(ULTIMA_MOVIMENTACAO, cast(:hoje as date)), cast(:hoje as date)) "
                              "where COD_CLIENTE in (:cliente, :outro) "
                              "and (ULTIMA_MOVIMENTACAO is null or ULTIMA_MOVIMENTACAO < :hoje)",
                              {{"hoje", Clock::today()}, {"cliente", codCliente}, {"outro", outroCliente}});
    });
}

void TfrmRegrasNegocio::ReverCadastro(const QString &codCliente)
{
    AlteraRegistro<TfrmCadCliente>({{"COD_CLIENTE", codCliente}}, [](TfrmCadCliente &tela) {
        tela.TbPrincipal.set("ULTIMA_VERIFICACAO_CADASTRO", Clock::today());
        tela.TbPrincipal.set("COD_USUARIO_VERIF_CAD", Dados->qrUsuario.value("COD_USUARIO"));
        if (FaltaRegime(tela.TbPrincipal)) tela.edtRegime.focus(); // what he was just asked for
    });
}

bool TfrmRegrasNegocio::FaltaRegime(const DataSet &cliente)
{
    return !SoNumeros(cliente.string("INSCRICAO")).isEmpty() && cliente.isNull("CODIGO_REGIME_TRIBUTACAO");
}

bool TfrmRegrasNegocio::AvisaFaltaDeRegime(const DataSet &cliente)
{
    if (!FaltaRegime(cliente)) return false;
    Message::warning("Deve ser informado o regime de tributação para\r\n"
                     "todos os clientes que possuírem inscrição estadual");
    return true;
}

bool TfrmRegrasNegocio::AvisaRevisaoVencida(const DataSet &cliente)
{
    const qint64 dias = Dados->tbParametro_CTRC.integer("DIAS_REVER_CADASTRO");
    const QDate verificado = cliente.date("ULTIMA_VERIFICACAO_CADASTRO");
    if (dias == 0 || (verificado.isValid() && verificado > Clock::today().addDays(-dias))) return false;
    Message::warning("A última verificação dos dados deste cliente foi há " + QString::number(dias)
                     + " dias.\r\nReveja seus dados cadastrais e sua forma de tributação.");
    return true;
}
