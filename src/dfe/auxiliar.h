// What the writers, readers and settings of the fiscal documents share: states and their time zones, text made safe
// for XML and back, the checks of documents and codes.
#pragma once

#include <QDateTime>
#include <QString>

// ---- States -------------------------------------------------------------------------------------------------------

QString SiglaUFDeCodigo(int codigo); // 35: "SP"; 90 and 91, the national environment, "DF"
int CodigoUFDeSigla(const QString &sigla);
bool CodigoUFValido(int codigo);
bool SiglaUFValida(const QString &sigla); // "EX", abroad, included

// ---- Text ---------------------------------------------------------------------------------------------------------

// Appends `texto` to `destino` as the content of an XML element: escaped, without blanks at its ends and, as asked,
// without accents and runs of blanks; a line break becomes `quebraLinha`. Characters outside Windows-1252 become "?".
void AcrescentarTextoXML(QString &destino, QStringView texto, bool retirarEspacos = true, bool retirarAcentos = true,
                         bool substituirQuebras = true, QStringView quebraLinha = {});
bool TextoLimpoParaXML(QStringView texto); // whether it stands there as it is, as most texts do
QString LimparTextoParaXML(bool RetirarEspacos, QStringView texto, bool RetirarAcentos = true,
                           bool SubstituirQuebrasLinha = true, QStringView QuebraLinha = {});
// What an element holds as plain text: references undone once, CDATA as it stands, without comments.
QString DecodificarTextoXML(QStringView texto);
QString TextoRecebido(const QByteArray &bytes); // by its byte-order mark, else UTF-8, else Windows-1252

QString InteiroComZeros(qint64 valor, int largura);      // a wider number keeps its last digits
QString NumeroDocumentoFormatado(const QString &numero); // "000.001.234"
bool TagNaLista(QStringView tag, QStringView lista); // lista: "|CTe xmlns|infCte|"; an entry matches a tag's beginning
bool TextoNumerico(QStringView texto);

// ---- Dates with their offset from UTC -----------------------------------------------------------------------------

enum class TTimeZoneModoDeteccao : quint8 { tzSistema, tzDFe, tzManual };

// Where the offset of a document's dates comes from: the computer, the issuer's state or a fixed text ("-03:00").
class TTimeZoneConf
{
public:
    TTimeZoneModoDeteccao ModoDeteccao() const { return m_modo; }
    void setModoDeteccao(TTimeZoneModoDeteccao modo);
    const QString &TimeZoneStr() const { return m_texto; }
    void setTimeZoneStr(const QString &texto); // throws when it is no offset; kept only in tzManual

private:
    TTimeZoneModoDeteccao m_modo = TTimeZoneModoDeteccao::tzSistema;
    QString m_texto;
};

TTimeZoneConf &ConfFusoHorario(); // the one in use by this thread; components set their own before formatting dates

QString FusoHorarioDaUF(const QString &uf, const QDateTime &momento);
QString FusoHorarioDoSistema();
bool EmHorarioDeVerao(const QString &uf, const QDateTime &momento);
QString DataHoraParaTextoXML(const QDateTime &momento); // without offset

// ---- Checks -------------------------------------------------------------------------------------------------------

// Formatting is allowed, an empty number is not valid.
bool CNPJValido(const QString &numero);
bool CPFValido(const QString &numero);
bool CNPJouCPFValido(const QString &numero);
bool GTINValido(const QString &codigo);
bool PrefixoGTINValido(const QString &codigo);
bool InscricaoEstadualValida(const QString &inscricao, const QString &uf);
bool InscricaoSuframaValida(const QString &inscricao);
bool AnoMesValido(QStringView aamm);
bool MunicipioValido(int codigo);
int CodigoPaisValido(int codigo); // 1: listed; 0: unknown, but its digit is right; -1: wrong
bool ItemListaServicoValido(int codigo);
bool ModeloNFReferenciadaValido(int modelo, double versao);
bool RegistroExportacaoValido(const QString &nRE);
bool DrawbackValido(const QString &nDraw);
bool RecopiValido(const QString &nRECOPI);
bool NVEValida(const QString &NVE);
