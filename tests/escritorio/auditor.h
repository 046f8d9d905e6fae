// What must hold in a company whatever its clerks, its stations and the tax authority did: row, CT-e, manifest,
// invoice, slip and tax file tell the same story. Each rule is a line or two of auditor.cpp.
#pragma once

#include "tela.h"

#include <QDate>

class Connection;
class Sefaz;

struct Achado
{
    QString regra;
    QStringList casos; // numbers of the documents that break it; none: it holds
};

QList<Achado> Audita(Connection &banco, const Sefaz &sefaz);
// What the program's lists offer to whoever bills and loads next. It asks the windows' functions: `Dados` is open.
QList<Achado> AuditaListas(Connection &banco, const Sefaz &sefaz);
// What a branch owes for all these months together.
QList<Achado> AuditaImposto(Connection &banco, const Sefaz &sefaz, qint64 filial, QDate desde, QDate ate);
// What a branch has told the insurer of all its bills.
QList<Achado> AuditaSeguro(Connection &banco, const Sefaz &sefaz, qint64 filial, const QString &averbados);
// What a branch hands its accountant: an archive of all its CT-es, and the list of what that lacks.
QList<Achado> AuditaArquivo(Connection &banco, qint64 filial, const QByteArray &zip, const QString &faltas);
// What a branch tells the tax authority of the bills that it issued between these days, as text.
struct DeclaracaoDoMes
{
    qint64 filial;
    QDate inicio, fim;
    QString sped, sintegra, livroDeSaidas, livroDeApuracao, livroDeEntradas, clientesParaOContador;
};
QList<Achado> AuditaMes(Connection &banco, const DeclaracaoDoMes &mes);

// What the reports of these days tell of invoices, an account and payables, each as printed.
struct ContasDoPeriodo
{
    QDate inicio, fim;
    int conta;
    QString abertas, abertasPorCliente, recebidas, recebidasPorCliente, comissao, comissaoDetalhada;
    QString fluxoDeCaixa, movimento, contasAPagar, contasPorFornecedor, recibos, minutas;
};
QList<Achado> AuditaContas(Connection &banco, const ContasDoPeriodo &contas);

// The reports that tell of the same are printed one by one: `imprime` chooses the days and gives the text,
// none when there is nothing to print.
QList<Achado> AuditaResumos(const std::function<QString(const char *entrada, const Tela::Valores &escolha)> &imprime);
