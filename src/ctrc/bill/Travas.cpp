#include "ctrc/bill/Travas.h"

#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "app/Filial.h"
#include "base/clock.h"
#include "base/message.h"
#include "base/rotinas.h"
#include "ctrc/bill/Anulacao.h"
#include "ctrc/bill/Complemento.h"

namespace {

bool recusa(const QString &motivo)
{
    Message::warning(motivo);
    return false;
}

} // namespace

bool MesFechado(QDate emissao, QDate hoje, int dia)
{
    constexpr double diasPorMes = 30.4375;
    const QDate mes = PrimeiroDoMes(hoje);
    if (!emissao.isValid() || mes <= emissao) return false;
    return hoje.day() >= std::clamp(dia, 1, mes.daysInMonth()) || int(emissao.daysTo(hoje) / diasPorMes) >= 2;
}

bool CTRCMesAnteriorBloqueado(QDate emissao)
{
    const Query &parametros = Dados->tbParametro_CTRC;
    return parametros.flag("CTRC_MES_ANTERIOR_BLOQUEADO")
           && MesFechado(emissao, Clock::today(), int(parametros.integer("DIA_CTRC_MES_ANTERIOR_BLOQUEADO")));
}

QString MensagemMesBloqueado()
{
    return "Este CTRC está bloqueado para alterações (fechamento de mês).\r\n\r\nA partir do dia "
           + QString::number(std::max(qint64(1), Dados->tbParametro_CTRC.integer("DIA_CTRC_MES_ANTERIOR_BLOQUEADO")))
           + " do próximo mês\r\nnão é mais possível alterar seus dados.";
}

bool EmissaoForaDoMes(QDate emissao)
{
    const QDate hoje = Clock::today();
    return emissao.isValid() && Dados->tbParametro_CTRC.flag("TRAVAR_EMISSAO_FORA_DO_MES")
           && (emissao.month() != hoje.month() || emissao.year() != hoje.year());
}

bool ExisteLivroRegistro(QDate data, qint64 filial)
{
    return data.isValid()
           && !Dados->IB_Frelvano
                   .value("select first 1 1 from LIVRO_REGISTRO_SAIDA "
                          "where COD_FILIAL = :filial and :data between DATA_INICIO and DATA_FIM "
                          "and not exists (select * from PARAMETROS_CTRC where NAO_ALTERAR_CTRC_LIVRO = 'F')",
                          {{"filial", filial}, {"data", data}})
                   .isNull();
}

void AvisaSeJaDeclarado(QDate data, qint64 filial)
{
    const DataRow livro =
        Dados->IB_Frelvano.row("select first 1 DATA_INICIO, DATA_FIM from LIVRO_REGISTRO_SAIDA "
                               "where COD_FILIAL = :filial and :data between DATA_INICIO and DATA_FIM",
                               {{"filial", filial}, {"data", data}});
    const QString entregue = "entregue os arquivos desse período de novo.";
    if (!livro.isEmpty())
        Message::warning(QStringLiteral("Este CTRC está no livro de saídas de %1 a %2, que já foi registrado.\r\n"
                                        "Imprima-o e %3")
                             .arg(DataParaTexto(livro["DATA_INICIO"].toDate()),
                                  DataParaTexto(livro["DATA_FIM"].toDate()), entregue));
    else if (data.isValid() && data < PrimeiroDoMes(Clock::today()))
        Message::warning("Este CTRC foi emitido num mês anterior. Se ele já foi declarado,\r\n" + entregue);
}

bool DaFilialDeTrabalho(const DataSet &ctrc)
{
    if (ctrc.integer("COD_FILIAL") == Dados->qrFilial.integer("COD_FILIAL")) return true;
    const QString filial = LeFilial(ctrc.value("COD_FILIAL"))["APELIDO"].toString();
    return recusa("Este CTRC é da filial " + filial + ".\r\nPara alterá-lo, mude antes a filial de trabalho.");
}

bool EhCTe(const DataSet &ctrc) { return ctrc.integer("MODELO") == 57; }

bool CompletaOuAnula(const DataSet &ctrc) { return EhComplemento(ctrc) || EhAnulacao(ctrc); }

bool Transmitido(const DataSet &ctrc) { return !ctrc.string("PROTOCOLO_TRANSMISSAO").trimmed().isEmpty(); }

bool Denegado(const DataSet &ctrc) { return ctrc.string("RECUSA_SEFAZ") == u"D"; }

bool Cancelado(const DataSet &ctrc)
{
    return ctrc.flag("CANCELADO") || !ctrc.string("PROTOCOLO_CANCELAMENTO").isEmpty() || Denegado(ctrc);
}

bool PrecoFechado(const DataSet &ctrc)
{
    return Transmitido(ctrc)
           || (!EhCTe(ctrc) && !ctrc.isNull("DATA_IMPRESSAO")
               && Dados->tbParametro_CTRC.string("ITEM_CALCULO_APTO_ALTERACAO") == u"F");
}

bool PodeEditarCTRC(const DataSet &ctrc)
{
    if (CTRCMesAnteriorBloqueado(ctrc.date("DATA_EMISSAO"))) return recusa(MensagemMesBloqueado());
    if (ctrc.flag("CANCELADO")) return recusa("Este CTRC está cancelado");
    if (!ctrc.isNull("COD_DUPLICATA"))
        return recusa("Este CTRC já foi faturado.\r\nNão é possível alterar os dados.\r\n"
                      "Entre em contato com o setor de faturamento.\r\n\r\nPara corrigi-lo, tire-o antes da duplicata "
                      + ctrc.string("COD_DUPLICATA") + '.');
    if (!DaFilialDeTrabalho(ctrc) || !ContinuaEmOutraFilial("a edição")) return false;
    if (ExisteLivroRegistro(ctrc.date("DATA_EMISSAO"), ctrc.integer("COD_FILIAL")))
        return recusa("Já foi gerado um livro de registro fiscal para os CTRCs emitidos nesta data de "
                      "emissão.\r\nNão será possível salvar este CTRC.");
    if (!Transmitido(ctrc)) return true;
    if (Dados->IB_Frelvano
            .value("select 1 from CTRC_USUARIO_APTO_ALTERACAO where COD_USUARIO = :eu",
                   {{"eu", Dados->qrUsuario.value("COD_USUARIO")}})
            .isNull())
        return recusa("Você não tem permissão para alterar um CTRC já impresso.\r\n"
                      "Quem tem está em Parâmetros, CTRC, Alterações.");
    Message::warning("Informe ao setor de faturamento na matriz as alterações neste CTRC");
    return true;
}

bool PodeExcluirCTRC(const DataSet &ctrc)
{
    if (!DaFilialDeTrabalho(ctrc)) return false;
    if (Denegado(ctrc))
        return recusa("A SEFAZ negou o uso do CT-e deste CTRC.\r\n"
                      "Ele não pode ser excluído: o livro de saídas o mostra como denegado.");
    // An authorised one counts as printed: the authority has it, whatever became of its paper.
    if (!ctrc.isNull("DATA_IMPRESSAO") || Transmitido(ctrc))
        return recusa("Não é possível excluir um CTRC já impresso.\r\nSe for necessário corrigir alguma informação,\r\n"
                      "utilize a carta de correção.\r\n\r\nPara cancelá-lo, use Transporte, CTRC, Cancelar.");
    if (!ctrc.isNull("COD_DUPLICATA"))
        return recusa("Este CTRC já está faturado.\r\nNão é possível excluir.\r\n\r\nTire-o antes da duplicata "
                      + ctrc.string("COD_DUPLICATA") + '.');
    return ContinuaEmOutraFilial("a exclusão");
}

QStringList CamposAptosCorrecao()
{
    return Dados->IB_Frelvano.value("select list(upper(trim(NOME_CAMPO))) from CTRC_CAMPOS_APTOS_CORRECAO")
        .toString()
        .split(u',');
}
