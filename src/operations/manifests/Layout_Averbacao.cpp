#include "operations/manifests/Layout_Averbacao.h"

#include "base/rotinas.h"

namespace {

QString left(const QString &text, int width) { return AjustaTexto(text, width, true); }
QString right(const QString &text, int width) { return AjustaTexto(text, width, false); }
QString zeros(const QString &text, int width) { return AjustaTexto(text, width, false, u'0'); }
QString blanks(int width) { return QString(width, u' '); }

QString placa(const CtrcAverbado &ctrc) { return QString(ctrc.placa).remove(u'-').remove(u' '); } // as in the MDF-e

} // namespace

QString LinhaAverbacao(const CtrcAverbado &ctrc)
{
    const QString cents = ctrc.valor ? SoNumeros(ctrc.valor->toPlain(2)) : QString();
    return QStringList{"32",                                      // 1
                       left(QString::number(ctrc.numero), 15),    // 3
                       left(ctrc.serie, 2),                       // 18
                       blanks(2),                                 // 20
                       left(ctrc.ufOrigem, 2),                    // 22
                       left(ctrc.ufDestino, 2),                   // 24
                       blanks(4),                                 // 26
                       "S",                                       // 30
                       left(ctrc.viagem.toString("yyyyMMdd"), 8), // 31
                       blanks(10),                                // 39
                       right(cents, 10),                          // 49
                       blanks(30),                                // 59
                       left(placa(ctrc), 7),                      // 89
                       left(SoNumeros(ctrc.cpfMotorista), 11),    // 96
                       blanks(30),                                // 107
                       "NN 055   "}                               // 137
        .join(QString());
}

QString LinhaCitnet(const CtrcAverbado &ctrc, qint64 subgrupo)
{
    // A bill that has not been loaded yet is declared as of its issue, with the plate to be advised.
    const QDate leaves = ctrc.segurado && ctrc.viagem.isValid() ? ctrc.viagem : ctrc.emissao;
    const QString plate = ctrc.segurado && !ctrc.placa.isEmpty() ? placa(ctrc) : QStringLiteral("AAVISAR");
    const QString value = (ctrc.segurado ? ctrc.valor.value_or(0) : Money::fromCents(1)).toPlain(2, u',');
    return QStringList{"54",                                    // Ramo
                       zeros(SoNumeros(ctrc.apolice), 10),      // Apolice
                       zeros(QString::number(subgrupo), 3),     // Subgrupo
                       zeros(ctrc.serie, 5),                    // Serie_Documento
                       zeros(QString::number(ctrc.numero), 10), // Numero_Documento
                       right(ctrc.ufOrigem, 2),                 // Estado_Origem
                       blanks(2),                               // Estado_Transbordo
                       right(ctrc.ufDestino, 2),                // Estado_Destino
                       "T",                                     // Modal
                       zeros(plate, 7),                         // Placa_Veiculo
                       zeros(leaves.toString("ddMMyyyy"), 8),   // Dia_Saida, Mes_Saida, Ano_Saida
                       right(value, 18),                        // Valor_Segurado_RCTRC
                       right(value, 18),                        // Valor_Segurado_RCFDC
                       right("0", 18),                          // Valor_Container
                       right(ctrc.observacao, 10),              // Observacoes
                       blanks(1)}                               // Urbano_Suburbano
        .join("  ");
}
