// A bill of lading as its rules see it: its row, and the rows of those who take part in it. One that stands before its
// first row is not there.
#pragma once

#include "data/query.h"

struct CargaDoFrete;

struct Conhecimento
{
    DataSet &linha; // of CTRC
    const DataSet &remetente, &destinatario, &recebedor;
    const DataSet &transportador, &clienteRedespacho; // the redispatch is one or the other
    const DataSet &rota;

    bool Novo() const { return linha.oldValue("DATA_EMISSAO").isNull(); } // also where only its goods were received
    bool FaturaRedespacho() const { return linha.flag("FATURAR_PARA_REDESPACHO"); }
};

CargaDoFrete CargaDasNotas(DataSet &notas); // what they add up to; none of it is cubed

// Why a rule says no. The window shows it and takes the cursor to the field of that column.
struct Objecao
{
    QString coluna;  // empty: none in particular
    QString texto{}; // empty: the user was asked, and chose to go back
    bool informativa = false;
};

// The lists that it chooses from; open, with nothing chosen.
namespace Listas {

// With UF, ENDERECO, REGIME, PERMITE_CTRC and DESCRICAOSTATUS.
Query &ClientesDoCTRC(Query &lista);
Query &TransportadoresDoCTRC(Query &lista); // with UF
// Those that leave the working branch, with the state at each end: ORIGEM_UF, DESTINO_UF.
Query &RotasDoCTRC(Query &lista);
Query &CfopsDoCTRC(Query &lista);

} // namespace Listas
