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

// The parts of a key that is digits only. Positions count from 1; too short a key reads as 0.
int parte(QStringView digitos, int posicao, int largura) { return digitos.mid(posicao - 1, largura).toInt(); }
int digitoDe(QStringView digitos) { return Validator::elevenDigit(Validator::weightedSum(digitos)); }
int modelo(QStringView digitos) { return parte(digitos, 21, 2); }

// Models 59 and 66 are laid out in their own way after the model.
int serie(QStringView digitos) { return parte(digitos, 23, modelo(digitos) == 59 ? 9 : 3); }
int tipoEmissao(QStringView digitos) { return modelo(digitos) == 59 ? 0 : parte(digitos, 35, 1); }

// A person's number fills the issuer's 14 digits from the right. Whether it is one, only the series or the kind of
// issue tells.
QStringView emitente(QStringView digitos)
{
    const int tipo = modelo(digitos);
    const auto entre = [&](int de, int ate) { return serie(digitos) >= de && serie(digitos) <= ate; };
    const bool avulsa = tipoEmissao(digitos) == 3;
    const bool pessoa = tipo == 55 || tipo == 65 ? (avulsa ? parte(digitos, 30, 1) == 2 : entre(910, 969))
                        : tipo == 57             ? avulsa
                                                 : tipo == 58 && entre(920, 969);
    return digitos.mid(pessoa ? 9 : 6, pessoa ? 11 : 14);
}

} // namespace

QString ComporChaveAcesso(int cUF, const QString &CNPJCPF, int serie, QDate emissao, int numero, int tpEmis, int codigo,
                          int modelo)
{
    if (codigo == 0 || codigo == -1) codigo = CodigoNumericoAleatorio(numero);
    const QString chave = campo(cUF, 2) + emissao.toString(u"yyMM") + campo(SoNumeros(CNPJCPF), 14) + campo(modelo, 2)
                          + campo(serie, 3) + campo(numero, 9) + campo(tpEmis, 1) + campo(std::max(codigo, 0), 8);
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
    return codigo != numero && codigo % 11111111 != 0
           && std::find(std::begin(emFila), std::end(emFila), codigo) == std::end(emFila);
}

int DigitoChaveModulo11(const QString &digitos)
{
    if (digitos.size() != 43 || !TextoNumerico(digitos)) return -1;
    return digitoDe(digitos);
}

bool ChaveAcessoValida(const QString &chave)
{
    const QString digitos = SoNumeros(chave);
    if (digitos.size() != 44) return false;
    return digitoDe(QStringView(digitos).first(43)) == digitos.back().digitValue()
           && CodigoUFValido(parte(digitos, 1, 2)) && AnoMesValido(QStringView(digitos).mid(2, 4))
           && CNPJouCPFValido(emitente(digitos).toString());
}

QString ModeloDaChave(const QString &chave) { return SoNumeros(chave).mid(20, 2); }
int UFDaChave(const QString &chave) { return parte(SoNumeros(chave), 1, 2); }
int SerieDaChave(const QString &chave) { return serie(SoNumeros(chave)); }
int NumeroDaChave(const QString &chave) { return parte(SoNumeros(chave), 26, 9); }
int TipoEmissaoDaChave(const QString &chave) { return tipoEmissao(SoNumeros(chave)); }

QDate MesDaChave(const QString &chave)
{
    const QString digitos = SoNumeros(chave);
    return {2000 + parte(digitos, 3, 2), parte(digitos, 5, 2), 1};
}

int CodigoNumericoDaChave(const QString &chave)
{
    const QString digitos = SoNumeros(chave);
    const int inicio = modelo(digitos) == 59 ? 38 : modelo(digitos) == 66 ? 37 : 36;
    return parte(digitos, inicio, 44 - inicio);
}

int DigitoDaChave(const QString &chave) { return SoNumeros(chave).right(1).toInt(); }
QString DocumentoEmitenteDaChave(const QString &chave) { return emitente(SoNumeros(chave)).toString(); }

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
