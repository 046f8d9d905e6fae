// Bank slips and bank files. Choose the bank, fill the payee, create the titles; then ask the bank for what stands on a
// slip, or write them all into a remittance. A return file is read back into titles.
//
//     TBrBoleto boleto;
//     boleto.Banco.setTipoCobranca(cobBancoob);
//     boleto.Cedente.setAgencia("3069"); ...
//     TBrTitulo &titulo = boleto.CriarTituloNaLista(); ...
//     const QString barras = boleto.Banco->MontarCodigoBarras(titulo);
//     const QString arquivo = boleto.GerarRemessa(15);
//
// Whatever goes wrong throws EBrBoletoException with a message for the user, and leaves no file behind.
#pragma once

#include "boleto/BrBanco.h"

#include <deque>

class QIODevice;

namespace Boleto {

using TListadeBoletos = std::deque<TBrTitulo>; // a title stays where it is while others are added

class TBrBoleto
{
public:
    TBrBoleto() = default;
    TBrBoleto(const TBrBoleto &) = delete;
    TBrBoleto &operator=(const TBrBoleto &) = delete;

    TBrBanco Banco{*this};
    TBrCedente Cedente{*this};
    TListadeBoletos ListadeBoletos;
    TBrLayoutRemessa LayoutRemessa = c400; // of the remittance; reading sets it to what the file is

    QString DirArqRemessa, NomeArqRemessa; // no name: the bank has one of its own
    QString PrefixArqRemessa;              // for the banks that begin theirs with it
    bool RemoveAcentosArqRemessa = false;
    bool Homologacao = false;              // some banks mark test files

    QString DirArqRetorno, NomeArqRetorno; // a whole path or a name in that folder
    bool LeCedenteRetorno = false;         // take the payee, and if need be the bank, from the return file
    // A title that is read has the nosso número that it was sent with, whatever the bank puts around it. With this it
    // keeps the agreement, year or check digits that some banks add.
    bool LerNossoNumeroCompleto = false;
    int NumeroArquivo = 0;
    QDate DataArquivo, DataCreditoLanc;

    TBrTitulo &CriarTituloNaLista();

    void ChecarDadosObrigatorios() const;

    // Writes the titles and tells the path. The file appears when it is whole.
    QString GerarRemessa(int NumeroRemessa);
    // The same into something that is open for writing. What was written by then is worthless when it throws.
    void GerarRemessaStream(int NumeroRemessa, QIODevice &saida) const;

    // Reads NomeArqRetorno, or what is given.
    void LerRetorno();
    void LerRetorno(const QByteArray &conteudo);

    static TBrTipoCobranca GetTipoCobranca(int NumeroBanco, const QString &Carteira = {});
};

} // namespace Boleto
