// Where the files of the fiscal documents lie. Folders end in "/" and, like files, are real paths. What is no key of 44
// digits names no file: its path is empty.
#pragma once

#include <QDate>
#include <QString>

namespace Arquivos {

bool EhChave(const QString &texto);

// ---- CT-e: signed, authorised (a folder a year), and the copy that the branch's stations share ----
QString PastaGerados();
QString PastaTransmitidos(const QString &chave);
QString PastaCompartilhada(const QString &configurada); // FILIAL.PASTA_XML_COMPARTILHADOS; empty: none
QString CTe(const QString &pasta, const QString &chave, const char *tipo = "xml"); // empty without a folder
// An authorised one's, from here or from its branch's shared folder. Whoever needs one asks here. Empty when it is
// nowhere; a damaged one counts as lost.
QString CTeTransmitido(const QString &chave, const QString &compartilhada, const char *tipo = "xml");
QString PastaEventos();
QString CancelamentoDoCTe(const QString &chave); // the event's file

// ---- MDF-e ----
QString PastaMDFeGerados();
QString PastaMDFeTransmitidos();
QString MDFe(const QString &pasta, const QString &chave);
QString MDFeTransmitido(const QString &chave);    // as CTeTransmitido
QString CancelamentoDoMDFe(const QString &chave); // the event's file

// ---- NF-e ----
QString PastaNFe();
QString NFe(const QString &chave); // as the authority's are called, or as senders call what they mail

// The highest number among the authorised ones here: a restored database doesn't know it. 0: none.
qint64 UltimoMDFe(const QString &cnpj, QDate desde);

void Copia(const QString &origem, const QString &destino); // whole or not at all; throws

} // namespace Arquivos
