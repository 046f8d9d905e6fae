#include "ctrc/bill/Validacao.h"

#include "app/Anulado.h"
#include "app/Cfop.h"
#include "app/DataModulo.h"
#include "base/clock.h"
#include "base/message.h"
#include "base/rotinas.h"
#include "ctrc/bill/Anulacao.h"
#include "ctrc/bill/Pagador.h"
#include "ctrc/bill/Travas.h"

namespace {

using Resposta = std::optional<Objecao>;
using Message::confirm;
using Message::goesBack;

bool mudouEmissao(const Conhecimento &ctrc) { return ctrc.Novo() || ctrc.linha.isModified("DATA_EMISSAO"); }

Resposta emissao(const Conhecimento &ctrc)
{
    const DataSet &linha = ctrc.linha;
    const QDate data = linha.date("DATA_EMISSAO");
    if (linha.isNull("COD_CFOP")) return Objecao{"COD_CFOP", "Informe o CFOP", true};
    if (!data.isValid()) return Objecao{"DATA_EMISSAO", "Informe a data de emissão do CTRC"};
    if (!mudouEmissao(ctrc)) return {};
    if (!ExisteLivroRegistro(data, linha.integer("COD_FILIAL"))) return {};
    return Objecao{"DATA_EMISSAO", QStringLiteral("Já foi gerado um livro de registro fiscal para os CTRCs emitidos "
                                                  "nesta data.\r\nNão será possível %1 este CTRC.")
                                       .arg(ctrc.Novo() ? "salvar" : "alterar")};
}

bool confirmaEmissao(const Conhecimento &ctrc, bool informada)
{
    const DataSet &linha = ctrc.linha;
    const QDate data = linha.date("DATA_EMISSAO");
    if (!mudouEmissao(ctrc)) return true;
    if (informada && data != Clock::today()
        && !confirm("A data de emissão é diferente da data atual do sistema.\r\nDeseja alterar a data de emissão?"
                    "\r\n\r\nSim: o CTRC fica com "
                        + DataParaTexto(data) + '.',
                    Message::Answer::No))
        return false;
    const QDate ultima = Dados->IB_Frelvano
                             .value("select first 1 DATA_EMISSAO from CTRC where COD_FILIAL = :filial "
                                    "and CODIGO + 0 <> :este and DATA_EMISSAO + 0 is not null "
                                    "order by COD_FILIAL desc, CODIGO desc",
                                    {{"filial", linha.value("COD_FILIAL")}, {"este", linha.value("CODIGO")}})
                             .toDate();
    return !ultima.isValid() || linha.date("DATA_CADASTRO") >= ultima
           || !goesBack("Os últimos CTRCs cadastrados foram emitidos em " + DataParaTexto(ultima)
                        + ".\r\nDeseja alterar a data de emissão?");
}

Resposta partes(const Conhecimento &ctrc)
{
    if (!ctrc.remetente.hasRow()) return Objecao{"COD_CLIENTE_ORIGEM", "Selecione o cliente de origem"};
    if (!ctrc.destinatario.hasRow()) return Objecao{"COD_CLIENTE_DESTINO", "Selecione o cliente de destino"};
    return {};
}

Resposta pagador(const Conhecimento &ctrc)
{
    if (Transmitido(ctrc.linha)) return {}; // stays as the authority has it
    if (auto falta = FaltaPagador(ctrc)) return falta;
    return Pagador(ctrc).isNull("COD_TABELA") ? Resposta(SemTabela(ctrc)) : Resposta();
}

Resposta percurso(const Conhecimento &ctrc)
{
    const DataSet &linha = ctrc.linha;
    if (!ctrc.rota.hasRow()) return Objecao{"COD_ROTA", "Selecione a rota", true};
    if (linha.isNull("COD_IBGE_CIDADE_COLETA"))
        return Objecao{"COD_IBGE_CIDADE_COLETA", "Informe o código IBGE da cidade da coleta"};
    if (linha.isNull("COD_IBGE_CIDADE_ENTREGA"))
        return Objecao{"COD_IBGE_CIDADE_ENTREGA", "Informe o código IBGE da cidade da entrega"};
    if (ctrc.recebedor.hasRow() && linha.isNull("CONSIGNATARIO_FRETE"))
        return Objecao{"CONSIGNATARIO_FRETE", "Informe se o frete do consignatário\r\né pago ou a pagar"};
    return {};
}

// The places are the bill's own, which are the route's unless they were typed.
Resposta cfopDoPercurso(const DataSet &cfop, const DataSet &linha)
{
    const QString alcance = cfop.string("DENTRO_FORA").toUpper();
    const QString origem = linha.string("UF_COLETA"), destino = linha.string("UF_ENTREGA");
    const bool paraFora = destino == u"EX";
    const bool deOutroEstado = !paraFora && ColhidoEmOutroEstado(linha);
    const int codigo = cfop.integer("COD_CFOP");
    const auto informe = [](const QString &texto) { return Objecao{"COD_CFOP", texto}; };
    const auto eDe = [&](const char *quais) {
        return informe(QStringLiteral("O CFOP %1 é de %2.\r\nInforme outro CFOP.").arg(codigo).arg(quais));
    };
    if (!deOutroEstado && !destino.isEmpty() && paraFora != (codigo / 1000 == 7) && !Transmitido(linha))
        return paraFora ? informe("A entrega é em outro país.\r\nInforme um CFOP que comece com 7.")
                        : eDe("entregas em outro país");
    if (deOutroEstado != cfopsDeOutraUF.tem(codigo))
        return deOutroEstado ? informe(QStringLiteral("A coleta é em outro estado (%1).\r\nInforme o CFOP %2.")
                                           .arg(origem)
                                           .arg(cfopsDeOutraUF.entre(origem, destino)))
                             : eDe("coletas em outro estado");
    if (codigo % 1000 == cfopDeAnulacoes && !EhAnulacao(linha) && !Transmitido(linha)) return eDe("anulações");
    if (alcance == u"D" && !destino.isEmpty() && destino != origem)
        return informe("O CFOP informado refere-se a transporte dentro do estado.\r\nA UF de destino da rota "
                       "informada é diferente da UF da filial.\r\n\r\nVerifique a rota ou o código CFOP informado.");
    if (alcance == u"F" && !destino.isEmpty() && destino == origem
        && !confirm("O CFOP informado refere-se a transporte fora do estado.\r\n"
                    "A UF de destino da rota informada deve ser diferente da UF da filial.\r\n"
                    "Verifique a rota ou o código CFOP informado.\r\n\r\nDeseja continuar com o cadastro?",
                    Message::Answer::No))
        return Objecao{"COD_CFOP"};
    return {};
}

// The route may be another town's, and decides price and tax. What crosses the border does so in a port.
bool confirmaLocais(const Conhecimento &ctrc)
{
    const DataSet &linha = ctrc.linha;
    QString fora;
    const auto confere = [&](const QString &local, const DataSet &cliente) {
        const QString mora = cliente.string("UF"), uf = linha.string("UF_" + local);
        if (mora.isEmpty() || mora == u"EX" || mora == uf) return;
        fora += QStringLiteral("%1 fica em %2/%3, e a %4 é em %5/%6.\r\n")
                    .arg(cliente.string("RAZAOSOCIAL"), cliente.string("ENDERECO_ENTREGA_CIDADE"), mora,
                         local.toLower(), linha.string("CIDADE_" + local), uf);
    };
    if (!ctrc.transportador.hasRow()) confere("COLETA", ctrc.remetente);
    confere("ENTREGA", QuemRecebe(ctrc));
    return fora.isEmpty() || Transmitido(linha) || EhAnulacao(linha)
           || confirm(fora + "Deseja continuar com o cadastro?", Message::Answer::No);
}

Resposta anulacao(const DataSet &linha)
{
    const QString tipo = linha.string("TIPO_CTRC");
    if (!linha.isNull("ANULAR_COD")) return {};
    if (tipo == u"ANULAÇÃO") return Objecao{"ANULAR_COD", "Informe o número do CT-e que está sendo anulado"};
    if (tipo == u"SUBSTITUIÇÃO") return Objecao{"ANULAR_COD", "Informe o número do CT-e que está sendo substituído"};
    return {};
}

bool CTRCJaCadastrado(const Conhecimento &ctrc, const DataSet &nota)
{
    QVariantMap valores{{"origem", ctrc.remetente.value("COD_CLIENTE")},
                        {"destino", ctrc.destinatario.value("COD_CLIENTE")}};
    for (const char *coluna : {"NUM_NOTA", "NOTA_CHAVE_NFE", "PESO", "VALOR", "VOLUMES", "COD_CTRC", "COD_FILIAL_CTRC"})
        valores[coluna] = nota.value(coluna);
    return ctrc.Novo() && ctrc.linha.isNull("ANULAR_COD") // which has the other bill's notas
           && !Dados->IB_Frelvano
                   .value("select first 1 1 from NOTAS_FISCAIS_CTRC N join CTRC C "
                          "on C.CODIGO = N.COD_CTRC and C.COD_FILIAL = N.COD_FILIAL_CTRC where N.NUM_NOTA = :NUM_NOTA "
                          "and (N.NOTA_CHAVE_NFE = :NOTA_CHAVE_NFE or N.PESO = :PESO and N.VALOR = :VALOR "
                          "and N.VOLUMES = :VOLUMES and C.COD_CLIENTE_ORIGEM = :origem "
                          "and C.COD_CLIENTE_DESTINO = :destino) and not "
                              + EstaCancelado("C")
                              + " and not (N.COD_CTRC = :COD_CTRC and N.COD_FILIAL_CTRC = :COD_FILIAL_CTRC)",
                          valores)
                   .isNull();
}

} // namespace

bool ColhidoEmOutroEstado(const DataSet &linha)
{
    const QString origem = linha.string("UF_COLETA");
    return !origem.isEmpty() && origem != u"EX" && origem != Dados->qrFilial.string("UF");
}

// What is missing is told before anything is asked, or the next save would ask it again.
std::optional<Objecao> ValidaConhecimento(const ConhecimentoAValidar &dados)
{
    const Conhecimento &ctrc = dados.ctrc;
    if (Resposta objecao = emissao(ctrc)) return objecao;
    if (Resposta objecao = partes(ctrc)) return objecao;
    if (Resposta objecao = pagador(ctrc)) return objecao;
    if (Resposta objecao = percurso(ctrc)) return objecao;
    if (Resposta objecao = anulacao(ctrc.linha)) return objecao;
    if (dados.outrosValoresInformados)
        return Objecao{"CALCULAR", "Foram informados outros valores para a composição do frete.\r\n"
                                   "Clique em \"Calcular\" para atualizar os valores."};
    if (!confirmaEmissao(ctrc, dados.emissaoInformada)) return Objecao{"DATA_EMISSAO"};
    if (ctrc.remetente.string("COD_CLIENTE") == ctrc.destinatario.string("COD_CLIENTE")
        && goesBack("Os clientes de origem e de destino são iguais.\r\nDeseja alterar o cliente?"))
        return Objecao{"COD_CLIENTE_ORIGEM"};
    if (Resposta objecao = cfopDoPercurso(dados.cfop, ctrc.linha)) return objecao;
    if (!confirmaLocais(ctrc)) return Objecao{"COD_ROTA"};
    if (CTRCJaCadastrado(ctrc, dados.nota)
        && !confirm("Parece que este CTRC já foi cadastrado.\r\nDeseja continuar com o cadastro?", Message::Answer::No))
        return Objecao{"NOTAS"};
    return {};
}
