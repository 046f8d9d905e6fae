// The writer of every fiscal XML text: one call a field, with the rules of the published layout beside it.
//
//     TGerador::Grupo ide(Gerador, "ide", "#004");                              // closes itself
//     Gerador.wCampo(tcInt, "#005", "cUF", 2, 2, 1, ide.cUF, "Código da UF"); // type, id, tag, min, max, occurs
//
// A value that breaks a rule is written all the same and leaves a line in ListaDeAlertas.
#pragma once

#include "base/money.h"
#include "dfe/conversao.h"

#include <QDateTime>
#include <QStringList>

#include <variant>
#include <vector>

// The value of one field, whatever its type. Refers to the caller's text: use it only as an argument.
class ValorCampo
{
public:
    ValorCampo() = default;
    ValorCampo(const QString &texto) : m_valor(QStringView(texto)) {}
    ValorCampo(QStringView texto) : m_valor(texto) {}
    ValorCampo(const char16_t *texto) : m_valor(QStringView(texto)) {}
    ValorCampo(const char *texto) : m_montado(QString::fromUtf8(texto)), m_valor(QStringView(m_montado)) {}
    template <class Partes>
        requires(std::is_class_v<Partes> && std::convertible_to<Partes, QString>)
    ValorCampo(const Partes &texto) : m_montado(texto), m_valor(QStringView(m_montado))
    {
    } // texts joined by "+"
    ValorCampo(std::same_as<bool> auto valor) : m_valor(valor) {}
    template <std::integral Inteiro>
        requires(!std::same_as<Inteiro, bool>)
    ValorCampo(Inteiro valor) : m_valor(qint64(valor))
    {
    }
    ValorCampo(std::floating_point auto valor) : m_valor(double(valor)) {}
    ValorCampo(Money valor) : m_valor(valor) {}
    ValorCampo(QDate data) : m_valor(QDateTime(data, QTime(0, 0), Qt::UTC)) {}
    ValorCampo(QTime hora) : m_valor(QDateTime(QDate(1899, 12, 30), hora, Qt::UTC)) {}
    ValorCampo(const QDateTime &momento) : m_valor(momento) {}
    template <class Enum>
        requires std::is_enum_v<Enum>
    ValorCampo(Enum membro) : m_valor(codigoDe(membro))
    {
    }
    ValorCampo(const ValorCampo &) = delete;

    using Valor = std::variant<std::monostate, QStringView, qint64, double, Money, QDateTime, bool>;
    const Valor &valor() const { return m_valor; }
    QString texto() const;

private:
    QString m_montado;
    Valor m_valor;
};

struct TGeradorOpcoes
{
    QChar DecimalChar = u'.';
    bool SomenteValidar = false; // raises alerts, writes nothing
    bool IdentarXML = false;
    int TamanhoIdentacao = 3;
    bool RetirarEspacos = true;
    bool RetirarAcentos = true;
    bool SuprimirDecimais = false;         // 15.00 as 15
    bool TagVaziaNoFormatoResumido = true; // <x/> in place of <x></x>
    QString FormatoAlerta = QStringLiteral("TAG:%TAGNIVEL% ID:%ID%/%TAG%(%DESCRICAO%) - %MSG%.");
    QString QuebraLinha; // what a line break in a text becomes
};

class TGerador
{
public:
    QString ArquivoFormatoXML;
    QString ArquivoFormatoTXT; // the companion flat text, written only when there is a layout for it
    QStringList LayoutArquivoTXT;
    QStringList ListaDeAlertas;
    QString IDNivel;          // the record that the flat text is at
    QString Prefixo;          // of every tag, such as "ns:"
    QString FIgnorarTagNivel; // groups that the alerts don't name, as a list of TagNaLista
    TGeradorOpcoes Opcoes;

    // For the next document; the memory is kept.
    void limpar();

    // `TAG` begins with "/" to close; it may hold attributes, written as they are.
    void wGrupo(QAnyStringView TAG, QAnyStringView ID = {}, bool Identar = true);

    // A group that is open for as long as the object lives.
    class [[nodiscard]] Grupo
    {
    public:
        Grupo(TGerador &gerador, QAnyStringView TAG, QAnyStringView ID = {});
        ~Grupo();
        Grupo(const Grupo &) = delete;
        Grupo &operator=(const Grupo &) = delete;

    private:
        TGerador &m_gerador;
    };

    // `ocorrencias`: 1 mandatory, 0 left out when empty, below 0 never written. `ParseTextoXML` false: the content is
    // XML already.
    void wCampo(TdfeTipoCampo Tipo, QAnyStringView ID, QAnyStringView TAG, int min, int max, int ocorrencias,
                const ValorCampo &valor, QAnyStringView Descricao = {}, bool ParseTextoXML = true,
                QAnyStringView Atributo = {});

    // CNPJ or CPF, by the number of digits; formatting is dropped.
    void wCampoCNPJCPF(QAnyStringView ID1, QAnyStringView ID2, const QString &CNPJCPF, bool obrigatorio = true,
                       bool PreencheZeros = true);
    // Empty for a party abroad (cPais other than 1058).
    void wCampoCNPJ(QAnyStringView ID, const QString &CNPJ, int cPais, bool obrigatorio);
    void wCampoCPF(QAnyStringView ID, const QString &CPF, int cPais, bool obrigatorio);

    void wAlerta(QAnyStringView ID, QAnyStringView TAG, QAnyStringView Descricao, const QString &Alerta);
    void wTexto(QAnyStringView Texto);

    bool SalvarArquivo(const QString &CaminhoArquivo, TdfeFormatoGravacao FormatoGravacao = TdfeFormatoGravacao::fgXML);

    // The companion flat text: records are copied from the layout, placeholders filled, what is left over dropped.
    void gtNivel(QAnyStringView ID);
    void gtCampo(QAnyStringView Tag, QStringView ConteudoProcessado);
    void gtAjustarRegistros(const QString &ID);

private:
    void documento(QAnyStringView ID, QAnyStringView TAG, QAnyStringView Descricao, const QString &numero, int digitos,
                   int cPais, bool obrigatorio, bool (*valido)(const QString &));
    void escrever(QAnyStringView TAG, QStringView conteudo, bool ParseTextoXML, QAnyStringView Atributo);
    void inicioDaLinha();
    void fimDaLinha();

    void abrir(QStringView tag, QAnyStringView ID, bool Identar);
    void fechar(QStringView nome, QAnyStringView ID, bool Identar);
    QStringView nomeDaUltima() const;

    struct Aberta
    {
        qsizetype inicio;
        bool ignorada;
    };
    std::vector<Aberta> m_abertas;
    QString m_tagsAbertas; // one behind the other, with their attributes
    int FNivelIdentacao = 0;
};
