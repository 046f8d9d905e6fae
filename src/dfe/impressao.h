// What the printers of auxiliary documents (DACTE, DAMDFE, DANFE) share: options, where PDFs go, how quantities look.
#pragma once

#include "dfe/conversao.h"

#include <QStringList>

#include <algorithm>

class TBrDFeReport
{
public:
    virtual ~TBrDFeReport() = default;

    QString Impressora; // empty: the standard one
    bool MostraPreview = true, MostraSetup = false, MostraStatus = true;
    QString Logo;                          // an image file
    QString Sistema, Usuario, Site, Email; // for the footer
    double MargemInferior = 8.0, MargemSuperior = 8.0, MargemEsquerda = 6.0, MargemDireita = 5.1;
    bool ExpandeLogoMarca = false;
    struct
    {
        int Altura = 0, Esquerda = 0, Topo = 0, Largura = 0;
        bool Dimensionar = false, Esticar = true;
    } ExpandeLogoMarcaConfig;
    bool AlterarEscalaPadrao = false;
    int NovaEscala = 96;
    bool FormularioContinuo = false;

    int NumCopias() const { return m_copias; }
    void setNumCopias(int copias)
    {
        if (copias >= 0) m_copias = copias;
    }

    // ---- Files. Each takes a whole path too, whose other part goes to the other. ----
    QString PathPDF() const; // ends in a separator; "pdf" in the program's folder when none was given
    void setPathPDF(const QString &caminho);
    const QString &NomeDocumento() const { return m_nome; }
    void setNomeDocumento(const QString &nome);
    bool UsaSeparadorPathPDF = false;                       // subfolders as the printer has them
    const QString &ArquivoPDF() const { return m_arquivo; } // the last one written

    // ---- Numbers, as "1.234,50" ----
    class TCasasDecimais
    {
    public:
        TDetFormato Formato = TDetFormato::tdetInteger; // by the counts or by the masks
        QString MaskqCom = QStringLiteral(",0.00"), MaskvUnCom = QStringLiteral(",0.00");
        int qCom() const { return m_qCom; }
        void setqCom(int casas) { m_qCom = std::clamp(casas, 0, 4); }
        int vUnCom() const { return m_vUnCom; }
        void setvUnCom(int casas) { m_vUnCom = std::clamp(casas, 0, 10); }

    private:
        int m_qCom = 2, m_vUnCom = 2;
    } CasasDecimais;
    virtual QString FormatarQuantidade(double dValor, bool dForcarDecimais = true) const; // else 15 stays 15
    virtual QString FormatarValorUnitario(double dValor) const;

protected:
    virtual QString AjustarPastaPDF(const QString &pasta) const { return pasta; }
    QString m_arquivo;

private:
    int m_copias = 1;
    QString m_pasta, m_nome;
};

// ---- Texts as they are printed ------------------------------------------------------------------------------------

namespace Impresso {

// "11.222.333/0001-81"; what is no CNPJ is filled up to a CPF. Throws for one with letters: its digits alone would be
// somebody else's number.
QString documento(const QString &cnpjCpf);
QString telefone(const QString &fone);      // "(11)3333-4444", "0800-123-4567"
QString cep(int numero);                    // "01310-100"
QString municipio(const QString &nome);     // in plain capitals
QString dataHora(const QDateTime &momento); // "09/02/2023 10:16:00"
QString emLinhas(const QString &texto);     // a line for each part that a ";" ends; a part in quotes may hold one
QByteArray imagem(const QString &logo);     // a file, or the picture itself

// The text of a coded field, in the order of its members; empty beyond the last.
template <class Enum> QString um(Enum membro, std::initializer_list<const char *> textos)
{
    const size_t indice = size_t(membro);
    return indice < textos.size() ? QString::fromUtf8(textos.begin()[indice]) : QString();
}

// A member of each item, or what a function makes of each.
template <class Itens, class Campo> QString juntos(const Itens &itens, Campo campo, const QString &entre)
{
    QStringList textos;
    for (const auto &item : itens) textos << std::invoke(campo, item);
    return textos.join(entre);
}

} // namespace Impresso
