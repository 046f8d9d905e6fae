#include "sped/blocok.h"

namespace Sped {

namespace {

void exige(bool certo, const char *mensagem)
{
    if (!certo) throw EBrSPEDFiscalException(QString::fromUtf8(mensagem));
}

void dentroDoPeriodo(const Escrita &e, QDate data)
{
    const auto &k100 = e.acima<RegistroK100>();
    exige(data >= k100.DT_INI && data <= k100.DT_FIN,
          "A data deve estar compreendida no período informado nos campos DT_INI e DT_FIN do Registro K100");
}

void ordemCompleta(QDate inicio, QDate fim, const QString &documento)
{
    exige(inicio.isValid() || (documento.isEmpty() && !fim.isValid()),
          "O campo DT_INI_OP será obrigatório conforme informação do campo COD_DOC_OP ou DT_FIN_OP");
    exige(!documento.isEmpty() || (!inicio.isValid() && !fim.isValid()),
          "O campo COD_DOC_OP será obrigatório conforme informação do campo DT_INI_OP ou DT_FIN_OP");
}

} // namespace

void ItemProduzido::confere(Escrita &e)
{
    if (QTD <= 0)
        throw EBrSPEDFiscalException(
            QStringLiteral("Não é admitida quantidade negativa, valor deve ser maior que zero, "
                           "informado em QTD do Registro %1")
                .arg(e.codigo()));
}

void RegistroK100::confere(Escrita &e)
{
    exige(DT_INI >= e.DT_INI && DT_INI <= e.DT_FIN, "A data inicial está fora do período da EFD");
    exige(DT_FIN >= e.DT_INI && DT_FIN <= e.DT_FIN, "A data final está fora do período da EFD");
}

void RegistroK200::confere(Escrita &e)
{
    exige(DT_EST == e.acima<RegistroK100>().DT_FIN,
          "A data do estoque deve ser igual à data final do período de apuração – campo DT_FIN do Registro K100");
    exige(IND_EST == estPropInformantePoder || !COD_PART.trimmed().isEmpty(),
          "O campo COD_PART será obrigatório conforme informação do campo IND_EST");
}

void RegistroK210::confere(Escrita &e)
{
    const auto &k100 = e.acima<RegistroK100>();
    const bool comDocumento = !COD_DOC_OS.isEmpty();
    exige(DT_INI_OS.isValid() || (!comDocumento && !DT_FIN_OS.isValid()),
          "O campo DT_INI_OS será obrigatório quando informado o campo COD_DOC_OS ou DT_FIN_OS");
    exige(comDocumento || !DT_INI_OS.isValid(),
          "O campo COD_DOC_OS será obrigatório quando informado o campo DT_INI_OS.");
    exige(!comDocumento || DT_INI_OS <= k100.DT_FIN,
          "O campo DT_INI_OS deve ser menor ou igual a DT_FIN do registro K100.");
    exige(!comDocumento || (DT_FIN_OS >= k100.DT_INI && DT_FIN_OS <= k100.DT_FIN),
          "O campo DT_FIN_OS deve estar compreendido no período de apuração do Registro K100");
    exige(DT_INI_OS <= DT_FIN_OS, "O campo DT_INI_OS não pode ser maior do que o campo DT_FIN_OS");
}

void RegistroK220::confere(Escrita &e) { dentroDoPeriodo(e, DT_MOV); }
void RegistroK230::confere(Escrita &) { ordemCompleta(DT_INI_OP, DT_FIN_OP, COD_DOC_OP); }

void RegistroK235::confere(Escrita &e)
{
    exige(DT_SAIDA >= e.acima<RegistroK230>().DT_INI_OP,
          "A data de saída deve ser igual ou posterior ao início da produção, informado em DT_INI_OP do Registro K230");
}

void RegistroK250::confere(Escrita &e) { dentroDoPeriodo(e, DT_PROD); }

void RegistroK260::confere(Escrita &e)
{
    exige(DT_SAIDA <= e.acima<RegistroK100>().DT_FIN,
          "A data de saída deve ser menor ou igual a DT_FIN do Registro K100");
}

void RegistroK280::confere(Escrita &e)
{
    exige(DT_EST < e.acima<RegistroK100>().DT_INI, "A data do estoque que está sendo corrigido deve ser anterior à "
                                                   "data informada no campo DT_INI do Registro K100");
}

void RegistroK290::confere(Escrita &) { ordemCompleta(DT_INI_OP, DT_FIN_OP, COD_DOC_OP); }
void RegistroK300::confere(Escrita &e) { dentroDoPeriodo(e, DT_PROD); }

} // namespace Sped
