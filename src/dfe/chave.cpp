#include "dfe/chave.h"

#include "base/rotinas.h"
#include "base/validator.h"
#include "dfe/auxiliar.h"

#include <QCryptographicHash>
#include <QRandomGenerator>

#include <algorithm>

namespace {

// Too long a number keeps its first digits.
QString campo(const QString &digitos, int largura) { return digitos.rightJustified(largura, u'0', true); }
QString campo(int numero, int largura) { return campo(QString::number(numero), largura); }

// Positions count from 1; too short a key reads as 0.
int parte(const QString &chave, int posicao, int largura) { return SoNumeros(chave).mid(posicao - 1, largura).toInt(); }

} // namespace

QString ComporChaveAcesso(int cUF, const QString &CNPJCPF, int serie, QDate emissao, int numero, int tpEmis, int codigo,
                          int modelo)
{
    if (codigo == 0 || codigo == -1) codigo = CodigoNumericoAleatorio(numero);
    const QString chave = campo(cUF, 2) + emissao.toString(u"yyMM") + campo(SoNumeros(CNPJCPF), 14) + campo(modelo, 2) +
                          campo(serie, 3) + campo(numero, 9) + campo(tpEmis, 1) + campo(std::max(codigo, 0), 8);
    return chave + QString::number(DigitoChaveModulo11(chave));
}

int CodigoNumericoAleatorio(int numero)
{
    for (;;) {
        const int codigo = QRandomGenerator::global()->bounded(99999999);
        if (CodigoNumericoPermitido(codigo, numero)) return codigo;
    }
}

bool CodigoNumericoPermitido(int codigo, int numero)
{
    static constexpr int emFila[] = {12345678, 23456789, 34567890, 45678901, 56789012,
                                     67890123, 78901234, 89012345, 90123456, 1234567};
    return codigo != numero && codigo % 11111111 != 0 &&
           std::find(std::begin(emFila), std::end(emFila), codigo) == std::end(emFila);
}

int DigitoChaveModulo11(const QString &digitos)
{
    if (digitos.size() != 43 || !TextoNumerico(digitos)) return -1;
    return Validator::elevenDigit(Validator::weightedSum(digitos));
}

bool ChaveAcessoValida(const QString &chave)
{
    const QString digitos = SoNumeros(chave);
    return digitos.size() == 44 && DigitoChaveModulo11(digitos.left(43)) == digitos.back().digitValue() &&
           CodigoUFValido(UFDaChave(digitos)) && AnoMesValido(QStringView(digitos).mid(2, 4)) &&
           CNPJouCPFValido(DocumentoEmitenteDaChave(digitos));
}

QString ModeloDaChave(const QString &chave) { return SoNumeros(chave).mid(20, 2); }
int UFDaChave(const QString &chave) { return parte(chave, 1, 2); }

// Models 59 and 66 are laid out in their own way after the model.
int SerieDaChave(const QString &chave) { return parte(chave, 23, ModeloDaChave(chave) == u"59" ? 9 : 3); }
int TipoEmissaoDaChave(const QString &chave) { return ModeloDaChave(chave) == u"59" ? 0 : parte(chave, 35, 1); }

int CodigoNumericoDaChave(const QString &chave)
{
    const int inicio = ModeloDaChave(chave) == u"59" ? 38 : ModeloDaChave(chave) == u"66" ? 37 : 36;
    return parte(chave, inicio, 44 - inicio);
}

int DigitoDaChave(const QString &chave) { return SoNumeros(chave).right(1).toInt(); }

// A person's number fills the issuer's 14 digits from the right. Whether it is one, only the series or the kind of
// issue tells.
QString DocumentoEmitenteDaChave(const QString &chave)
{
    const int modelo = ModeloDaChave(chave).toInt(), serie = SerieDaChave(chave), emissao = TipoEmissaoDaChave(chave);
    const auto entre = [serie](int de, int ate) { return serie >= de && serie <= ate; };
    const bool pessoa = modelo == 55 || modelo == 65 ? (emissao == 3 ? parte(chave, 30, 1) == 2 : entre(910, 969))
                        : modelo == 57               ? emissao == 3
                                                     : modelo == 58 && entre(920, 969);
    return SoNumeros(chave).mid(pessoa ? 9 : 6, pessoa ? 11 : 14);
}

QString ChaveAcessoEmGrupos(const QString &chave)
{
    QString grupos = SoNumeros(chave);
    for (qsizetype i = (grupos.size() - 1) / 4 * 4; i > 0; i -= 4) grupos.insert(i, u' ');
    return grupos;
}

QString HashCSRT(const QString &CSRT, const QString &chave)
{
    const QByteArray resumo = QCryptographicHash::hash((CSRT + chave).toLatin1(), QCryptographicHash::Sha1);
    return QString::fromLatin1(resumo.toBase64());
}
