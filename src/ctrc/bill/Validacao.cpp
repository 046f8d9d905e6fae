#include "ctrc/bill/Validacao.h"

#include "app/Cfop.h"
#include "app/DataModulo.h"
#include "app/MesAberto.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "base/message.h"
#include "base/rotinas.h"
#include "ctrc/bill/Anulacao.h"
#include "ctrc/bill/Calculo.h"
#include "ctrc/bill/Travas.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "pricing/CodigoDaRota.h"
#include "pricing/RotaDaCarga.h"

namespace {

using Resposta = std::optional<Objecao>;
using Message::confirm;
using Message::goesBack;

Resposta livroRegistrado(const Conhecimento &ctrc, const QVariant &dia)
{
    if (!ExisteLivroRegistro(dia.toDate(), ctrc.linha.integer("COD_FILIAL"))) return {};
    return Objecao{"DATA_EMISSAO", QStringLiteral("Já foi gerado um Livro de Registro Fiscal para os CTRC's emitidos "
                                                  "nesta data\r\nNão será possível %1 este CTRC.")
                                       .arg(ctrc.Inserindo() ? "salvar" : "alterar")};
}

bool mudouEmissao(const Conhecimento &ctrc) { return ctrc.Inserindo() || ctrc.linha.isModified("DATA_EMISSAO"); }

Resposta emissao(const Conhecimento &ctrc)
{
    const DataSet &linha = ctrc.linha;
    const QDate data = linha.date("DATA_EMISSAO");
    if (linha.isNull("COD_CFOP")) return Objecao{"COD_CFOP", "Informe o CFOP", true};
    if (!data.isValid()) return Objecao{"DATA_EMISSAO", "Informe a data de emissão do CTRC"};
    // A colleague may have recorded the book since this bill was opened.
    if (auto objecao = livroRegistrado(ctrc, linha.oldValue("DATA_EMISSAO"))) return objecao;
    if (!mudouEmissao(ctrc)) return {};
    const QString mes = linha.oldValue("DATA_EMISSAO").toDate().toString("MM/yyyy"); // a part of the key
    const bool outraChave = !ctrc.Inserindo() && data.toString("MM/yyyy") != mes;
    if (const QString mdfe = outraChave ? MDFeQueDeclara(linha) : QString(); !mdfe.isEmpty())
        return Objecao{"DATA_EMISSAO", "O MDF-e " + mdfe + " já declara este CT-e, emitido em " + mes
                                           + ".\r\nInforme uma data desse mês"};
    return livroRegistrado(ctrc, data);
}

bool confirmaEmissao(const Conhecimento &ctrc)
{
    const DataSet &linha = ctrc.linha;
    const QDate data = linha.date("DATA_EMISSAO");
    if (!mudouEmissao(ctrc)) return true;
    // The accountant may have had that month's files. A bill that had a day already tells so once it is saved.
    const bool mesAnterior = linha.oldValue("DATA_EMISSAO").isNull() && data < PrimeiroDoMes(Clock::today());
    const QString declarado = "\r\n\r\nSe esse mês já foi declarado, entregue os arquivos dele de novo.";
    if (data != Clock::today()
        && !confirm("A data de emissão é diferente da Data Atual do sistema\r\nDeseja alterar a data de emissão?"
                    "\r\n\r\nSim: o CTRC fica com " + DataParaTexto(data) + ".\r\nNão: volta à data, para corrigi-la."
                        + (mesAnterior ? declarado : QString()),
                    Message::Answer::No))
        return false;
    const QDate ultima = Dados->IB_Frelvano
                             .value("select first 1 DATA_EMISSAO from CTRC where COD_FILIAL = :filial "
                                    "and CODIGO + 0 <> :este and DATA_EMISSAO + 0 is not null "
                                    "order by COD_FILIAL desc, CODIGO desc",
                                    {{"filial", linha.value("COD_FILIAL")}, {"este", linha.value("CODIGO")}})
                             .toDate();
    return !ultima.isValid() || data >= ultima || linha.date("DATA_CADASTRO") >= ultima
           || !goesBack("Os últimos CTRC cadastrados foram emitidos em " + DataParaTexto(ultima)
                        + "\r\nDeseja alterar a data de Emissão");
}

Resposta partes(const Conhecimento &ctrc)
{
    if (!ctrc.remetente.hasRow()) return Objecao{"COD_CLIENTE_ORIGEM", "Selecione o cliente de origem"};
    if (!ctrc.destinatario.hasRow()) return Objecao{"COD_CLIENTE_DESTINO", "Selecione o cliente de destino"};
    return {};
}

// An older bill may have no payer, and what the authority has stays as it is.
Resposta pagador(const Conhecimento &ctrc)
{
    static constexpr const char *nomes[] = {"", "cliente de ORIGEM", "cliente de DESTINO", "Expedidor / Redespacho",
                                            "Recebedor / Consignatario"};
    const DataSet &linha = ctrc.linha;
    const bool antigo = !ctrc.Inserindo() && linha.isNull("TOMADOR_SERVICO")
                        && linha.oldValue("TOMADOR_SERVICO").isNull() && PartePagadora(linha) != Parte::Nenhuma;
    if (Transmitido(linha) || antigo) return {};
    if (auto falta = FaltaPagador(ctrc)) return falta;
    if (!Pagador(ctrc).isNull("COD_TABELA")) return {};
    return SemTabela(ctrc, QStringLiteral("Não foi definido uma tabela de cálculo para o %1")
                               .arg(nomes[int(PartePagadora(linha))]));
}

Resposta percurso(const Conhecimento &ctrc)
{
    const DataSet &linha = ctrc.linha;
    if (!ctrc.rota.hasRow()) return Objecao{"COD_ROTA", SelecioneRota(), true};
    if (linha.isNull("COD_IBGE_CIDADE_COLETA"))
        return Objecao{"COD_IBGE_CIDADE_COLETA", "Informe o CÓDIGO IBGE da cidade da coleta"};
    if (linha.isNull("COD_IBGE_CIDADE_ENTREGA"))
        return Objecao{"COD_IBGE_CIDADE_ENTREGA", "Informe o CÓDIGO IBGE da cidade da entrega"};
    if (ctrc.recebedor.hasRow() && linha.isNull("CONSIGNATARIO_FRETE"))
        return Objecao{"CONSIGNATARIO_FRETE", "Informe se o frete do Consignatário\r\né Pago ou a Pagar"};
    return {};
}

// Whether the last bill for which he had the goods there was the same: then it is meant, unless he has moved since.
bool comoDaUltimaVez(const DataSet &linha, const LocalDoCTRC &local, const QString &ibge)
{
    // His column, the beginning of those with what was printed of him, and that nobody stood in for him.
    static const QHash<QString, std::array<QString, 3>> partes{
        {"REMETENTE", {"COD_CLIENTE_ORIGEM", "REMETENTE", "COD_REDESPACHO is null"}},
        {"EXPEDIDOR", {"COD_REDESPACHO", "REDESPACHO", "COD_REDESPACHO is not null"}},
        {"DESTINATARIO", {"COD_CLIENTE_DESTINO", "DESTINATARIO",
                          "(COD_CONSIGNATARIO is null or RECEBEDOR_SO_PAGA(TOMADOR_SERVICO))"}},
        {"RECEBEDOR", {"COD_CONSIGNATARIO", "CONSIGNATARIO", "not RECEBEDOR_SO_PAGA(TOMADOR_SERVICO)"}}};
    const auto &[coluna, impresso, eleMesmo] = partes[local.parte];
    return Dados->IB_Frelvano
               .value("select U." + ibge + " from (select first 1 CODIGO, COD_FILIAL, " + ibge + " from CTRC where "
                          + coluna + " = :ele and " + eleMesmo + " and CODIGO + 0 <> :este "
                            "and CANCELADO is distinct from 'T' order by CODIGO + 0 desc) U "
                            "left join CTRC_DADOS_IMPRESSOS I on I.COD_CTRC = U.CODIGO "
                            "and I.COD_FILIAL_CTRC = U.COD_FILIAL where coalesce(I."
                          + impresso + "_COD_MUNICIPIO, :mora) = :mora",
                      {{"ele", linha.value(coluna)}, {"este", linha.value("CODIGO")}, {"mora", local.mora}})
               .toString() == local.ibge;
}

// The route's own place stands in for a town that nobody serves. Where that is in another state, the route is mostly
// that of the bill before, and would decide the tax.
bool confirmaLocal(const ConhecimentoAValidar &dados, const QString &ponta)
{
    const DataSet &linha = dados.ctrc.linha;
    const LocalDoCTRC local = dados.locais.value(ponta);
    const QString coluna = "COD_IBGE_CIDADE_" + ponta, ibge = linha.string(coluna);
    const bool novo = local.mora != dados.moravam.value(ponta) || linha.isModified(coluna),
               transmitido = Transmitido(linha), // and a letter may bring another receiver or dispatcher
               fica = transmitido && (local.parte == u"REMETENTE" || local.parte == u"DESTINATARIO");
    const DataSet &cliente = ponta == u"COLETA" ? dados.ctrc.remetente : dados.ctrc.destinatario;
    // A draft's route follows the receiver, unless somebody has chosen one to the recipient. That of a sent bill stays.
    const QStringList moram{local.mora, transmitido ? QString() : cliente.string("ENDERECO_ENTREGA_CIDADE_IBGE")};
    if (!novo || fica || local.mora.isEmpty() || ibge != local.ibge || moram.contains(ibge)
        || local.mora.left(2) == ibge.left(2) || comoDaUltimaVez(linha, local, coluna))
        return true;
    const Cidade dele = PegaCidadePeloIbge(local.mora);
    const QString parte = local.parte == u"DESTINATARIO" ? "destinatário" : local.parte.toLower();
    return confirm(QStringLiteral("O %1 fica em %2, e a %3, pela rota, é em %4.\r\nA mercadoria é mesmo %5 em %4?"
                                  "\r\nNão: corrija a rota, ou o código IBGE. (Cidades atendidas: Cadastro, "
                                  "Transporte, Destino)")
                       .arg(parte, dele.nome.toUpper() + u'/' + dele.uf, ponta.toLower(),
                            linha.string("CIDADE_" + ponta) + u'/' + linha.string("UF_" + ponta),
                            ponta == u"COLETA" ? "coletada" : "entregue"),
                   Message::Answer::No);
}

// An annulment has its CFOP from the annulled bill. Another one would take back a tax in a state that never got it.
Resposta coletaDoAnulado(const DataSet &linha)
{
    if (!EhAnulacao(linha)) return {};
    const DataRow anulado = Dados->IB_Frelvano.row(
        "select CIDADE_COLETA, UF_COLETA from CTRC where CODIGO = :numero and COD_FILIAL = :filial",
        {{"numero", linha.value("ANULAR_COD")}, {"filial", linha.value("COD_FILIAL")}});
    const QString uf = anulado["UF_COLETA"].toString();
    if (uf.isEmpty() || uf == linha.string("UF_COLETA")) return {};
    return Objecao{"COD_IBGE_CIDADE_COLETA",
                   QStringLiteral("O CTRC %1 foi coletado em %2/%3.\r\nInforme a mesma cidade da coleta")
                       .arg(linha.string("ANULAR_COD"), anulado["CIDADE_COLETA"].toString(), uf)};
}

// The branch may have moved since its CT-e was authorised.
QString ufDaFilial(const DataSet &linha)
{
    const QString naChave = Transmitido(linha) ? SiglaUFDeCodigo(UFDaChave(linha.string("CHAVE_ACESSO"))) : QString();
    return naChave.isEmpty() ? Dados->qrFilial.string("UF") : naChave;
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
        return informe(QStringLiteral("O CFOP %1 é de %2.\r\nInforme outro CFOP").arg(codigo).arg(quais));
    };
    if (!deOutroEstado && !destino.isEmpty() && paraFora != (codigo / 1000 == 7) && !Transmitido(linha))
        return paraFora ? informe("A entrega é em outro país.\r\nInforme um CFOP que comece com 7")
                        : eDe("entregas em outro país");
    if (deOutroEstado != cfopsDeOutraUF.tem(codigo)) {
        if (auto objecao = coletaDoAnulado(linha)) return objecao;
        return deOutroEstado ? informe(QStringLiteral("A coleta é em outro estado (%1).\r\nInforme o CFOP %2")
                                           .arg(origem).arg(cfopsDeOutraUF.entre(origem, destino)))
                             : eDe("coletas em outro estado");
    }
    if (codigo % 1000 == cfopDeAnulacoes && !EhAnulacao(linha) && !Transmitido(linha)) return eDe("anulações");
    if (alcance == u"D" && !destino.isEmpty() && destino != origem)
        return informe("O CFOP informado refere-se a transporte Dentro do estado.\r\nO UF de Destino da rota "
                       "informada é difernte do UF da Filial\r\n\r\nVerifique a rota ou o codigo CFOP informado");
    if (alcance == u"F" && !destino.isEmpty() && destino == origem &&
        !confirm("O CFOP informado refere-se a transporte Fora do estado.\r\n"
                 "O UF de Destino da rota informada deve ser difernte do UF da Filial\r\n"
                 "Verifique a rota ou o codigo CFOP informado.\r\n\r\nDeseja continuar com o cadastro?",
                 Message::Answer::No))
        return Objecao{"COD_CFOP"};
    return {};
}

// The branches at a route's ends may serve several states. Those between which it went before are meant.
bool confirmaEstados(const Conhecimento &ctrc)
{
    const DataSet &linha = ctrc.linha;
    const QString coleta = linha.string("UF_COLETA"), entrega = linha.string("UF_ENTREGA");
    const QString daRota = ctrc.rota.string("ESTADOS"), daCarga = coleta + " a " + entrega;
    const bool nova = ctrc.Inserindo() || linha.isModified("COD_ROTA") || linha.isModified("UF_COLETA")
                      || linha.isModified("UF_ENTREGA");
    return !nova || daRota.isEmpty() || daRota == daCarga || Transmitido(linha)
           || ctrc.HouveOutro("COD_ROTA = :rota and UF_COLETA = :coleta and UF_ENTREGA = :entrega",
                              {{"rota", linha.value("COD_ROTA")}, {"coleta", coleta}, {"entrega", entrega}})
           || AceitaRotaDeOutrosEstados(ctrc.rota.string("DESCRICAO"), daRota, daCarga);
}

// Where nobody has chosen it for these goods, it may be that of the bill before. Who has is only asked about what the
// CT-e would say.
bool confirmaRota(const ConhecimentoAValidar &dados)
{
    const Conhecimento &ctrc = dados.ctrc;
    if (EhAnulacao(ctrc.linha)) return true;
    if (!dados.rotaCerta || *dados.rotaCerta == ctrc.rota.value("COD_ROTA"))
        return confirmaLocal(dados, "COLETA") && confirmaLocal(dados, "ENTREGA") && confirmaEstados(ctrc);
    const auto fica = [](const DataSet &cliente) {
        return cliente.string("ENDERECO_ENTREGA_CIDADE") + u'/' + cliente.string("UF");
    };
    const QString coleta = ctrc.linha.string("CIDADE_COLETA"), entrega = ctrc.linha.string("CIDADE_ENTREGA");
    QString quemSabe = "O remetente fica em " + fica(ctrc.remetente) + ", e o destinatário em "
                       + fica(ctrc.destinatario) + '.';
    if (coleta != ctrc.remetente.string("ENDERECO_ENTREGA_CIDADE")
        || entrega != ctrc.destinatario.string("ENDERECO_ENTREGA_CIDADE"))
        quemSabe += "\r\nNeste CTRC, a coleta é em " + coleta + ", e a entrega em " + entrega + '.';
    return AceitaRotaNaoEscolhida(ctrc.rota.string("DESCRICAO"), *dados.rotaCerta, quemSabe);
}

// Who has had such a bill is known to be one.
Resposta substituto(const Conhecimento &ctrc)
{
    const DataSet &linha = ctrc.linha, &pagador = Pagador(ctrc);
    const QVariant codigo = pagador.value("COD_CLIENTE");
    const bool confirmado =
        !ctrc.Inserindo() && !linha.isModified("COD_CFOP") && linha.oldValue("COD_PAGADOR") == codigo;
    if (!cfopsDoSubstituto.tem(linha.integer("COD_CFOP")) || Transmitido(linha) || confirmado) return {};
    const bool conhecido =
        !Dados->IB_Frelvano
             .value("select first 1 1 from CTRC where COD_PAGADOR = :pagador "
                    "and COD_CFOP in (:dentro, :fora) and CANCELADO is distinct from 'T'",
                    {{"pagador", codigo}, {"dentro", cfopsDoSubstituto.dentro}, {"fora", cfopsDoSubstituto.fora}})
             .isNull();
    const QString pergunta = "O CFOP %1 é só para quem recolhe o ICMS do frete como substituto tributário.\r\n"
                             "Até hoje não houve CTRC assim para %2.\r\n\r\nEste cliente é substituto tributário?";
    if (conhecido
        || confirm(pergunta.arg(linha.string("COD_CFOP"), pagador.string("RAZAOSOCIAL")), Message::Answer::No))
        return {};
    return Objecao{"COD_CFOP"};
}

Resposta anulacao(const DataSet &linha)
{
    const QString tipo = linha.string("TIPO_CTRC");
    if (!linha.isNull("ANULAR_COD")) return {};
    if (tipo == u"ANULAÇÃO") return Objecao{"ANULAR_COD", "Informe o número do CTe que esta sendo anulado"};
    if (tipo == u"SUBSTITUIÇÃO") return Objecao{"ANULAR_COD", "Informe o número do CTe que esta sendo substituído"};
    return {};
}

bool confirmaNotas(const ConhecimentoAValidar &dados)
{
    const Conhecimento &ctrc = dados.ctrc;
    const DataSet &nota = dados.nota;
    // An annulment that is made a normal bill has the notas of the one that it annulled.
    const bool nova = ctrc.Inserindo() || dados.notasMudaram
                      || (ctrc.linha.isModified("TIPO_CTRC") && ctrc.linha.string("TIPO_CTRC") == u"NORMAL");
    if (!nota.hasRow() || !nova || EhAnulacao(ctrc.linha)) return true; // which carries nothing
    const DataRow outro = OutroCtrcDaNota({{"CODIGO", nota.value("COD_CTRC")},
                                           {"COD_FILIAL", nota.value("COD_FILIAL_CTRC")},
                                           {"COD_CLIENTE_ORIGEM", ctrc.remetente.value("COD_CLIENTE")},
                                           {"COD_CLIENTE_DESTINO", ctrc.destinatario.value("COD_CLIENTE")},
                                           {"ANULAR_COD", ctrc.linha.value("ANULAR_COD")}});
    if (outro.isEmpty()) return true;
    // Only a number is known of the nota then, and another sender's may have the same.
    const QString recebida =
        outro["RECEBIDA"] == "T" ? ", iniciado no recebimento da mercadoria para " + outro["DESTINO"].toString() : "";
    return confirm("Parece que este CTRC já foi cadastrado\r\nDeseja continuar com o cadastro?\r\n\r\n"
                   "Ele tem nota do CTRC " + outro["CODIGO"].toString() + " da filial " + outro["COD_FILIAL"].toString()
                       + recebida + '.',
                   Message::Answer::No);
}

// How the goods came that have begun this bill, and bear its number, where its notas say otherwise. Some notas tell no
// volumes.
bool confirmaRecebimento(const Conhecimento &ctrc)
{
    if (ctrc.Inserindo() || !ctrc.linha.oldValue("COD_CLIENTE_ORIGEM").isNull()) return true;
    const QString duvida = Dados->IB_Frelvano
        .value("select 'A mercadoria com as etiquetas deste CTRC chegou com ' || case "
               "when R.NF > 0 and max(iif(N.NUM_NOTA = R.NF || '', 1, 0)) = 0 "
               "then 'a nota ' || R.NF || ', que não está nele' when R.VOLUMES <> nullif(sum(N.VOLUMES), 0) "
               "then R.VOLUMES || ' volumes, e as notas dele têm ' || cast(sum(N.VOLUMES) as bigint) end "
               "from RECEBE_MERCADORIAS R left join NOTAS_FISCAIS_CTRC N on N.COD_CTRC = R.COD_CTRC "
               "and N.COD_FILIAL_CTRC = R.COD_FILIAL where R.COD_CTRC = :ctrc and R.COD_FILIAL = :filial "
               "group by R.NF, R.VOLUMES",
               {{"ctrc", ctrc.linha.value("CODIGO")}, {"filial", ctrc.linha.value("COD_FILIAL")}})
        .toString();
    return duvida.isEmpty() || confirm(duvida + ".\r\nDeseja continuar com o cadastro?", Message::Answer::No);
}

} // namespace

// What no longer counts may be typed anew; a replacement has to repeat the notas of its first one, and what was refused
// goes back with them.
DataRow OutroCtrcDaNota(const QVariantMap &ctrc)
{
    return Dados->IB_Frelvano.row(
        "select first 1 CODIGO, COD_FILIAL, RECEBIDA, DESTINO from ("
        "select C.CODIGO, C.COD_FILIAL, 'F' as RECEBIDA, null as DESTINO "
        "from NOTAS_FISCAIS_CTRC D join NOTAS_FISCAIS_CTRC N on N.NUM_NOTA = D.NUM_NOTA "
        "join CTRC C on C.CODIGO = N.COD_CTRC and C.COD_FILIAL = N.COD_FILIAL_CTRC "
        "where D.COD_CTRC = :este and D.COD_FILIAL_CTRC = :filial "
        "and not (N.COD_CTRC = :este and N.COD_FILIAL_CTRC = :filial) "
        "and not (C.CODIGO = :anulado and C.COD_FILIAL = :filial) "
        "and C.TIPO_CTRC is distinct from 'COMPLEMENTO' "
        "and (C.COD_CLIENTE_ORIGEM = C.COD_CLIENTE_DESTINO or C.COD_CLIENTE_ORIGEM <> :destino "
        "or C.COD_CLIENTE_DESTINO <> :origem) "
        "and (N.NOTA_CHAVE_NFE = D.NOTA_CHAVE_NFE "
        "or N.PESO = D.PESO and N.VALOR = D.VALOR and N.VOLUMES = D.VOLUMES "
        "and C.COD_CLIENTE_ORIGEM = :origem and C.COD_CLIENTE_DESTINO = :destino) "
        "and CTRC_COBRAVEL(C.CODIGO, C.COD_FILIAL) "
        "union all select C.CODIGO, C.COD_FILIAL, 'T', R.DESTINO from CTRC C "
        "left join RECEBE_MERCADORIAS R on R.COD_CTRC = C.CODIGO and R.COD_FILIAL = C.COD_FILIAL "
        "where C.COD_CLIENTE_ORIGEM is null and C.COD_FILIAL + 0 = :filial and C.CODIGO + 0 <> :este and R.NF > 0 "
        "and CTRC_COBRAVEL(C.CODIGO, C.COD_FILIAL) "
        "and exists (select 1 from NOTAS_FISCAIS_CTRC D where D.COD_CTRC = :este "
        "and D.COD_FILIAL_CTRC = :filial and D.NUM_NOTA = R.NF || ''))",
        {{"origem", ctrc["COD_CLIENTE_ORIGEM"]},
         {"destino", ctrc["COD_CLIENTE_DESTINO"]},
         {"anulado", ctrc["ANULAR_COD"].isNull() ? 0 : ctrc["ANULAR_COD"]},
         {"este", ctrc["CODIGO"]},
         {"filial", ctrc["COD_FILIAL"]}});
}

bool ColhidoEmOutroEstado(const DataSet &linha)
{
    const QString origem = linha.string("UF_COLETA");
    return !origem.isEmpty() && origem != u"EX" && origem != ufDaFilial(linha);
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
                                   "Clique em calcular para atualizar os valores"};
    if (!confirmaEmissao(ctrc)) return Objecao{"DATA_EMISSAO"};
    if (Resposta objecao = cfopDoPercurso(dados.cfop, ctrc.linha)) return objecao;
    if (!confirmaRota(dados)) return Objecao{"OUTRA_ROTA"};
    if (Resposta objecao = substituto(ctrc)) return objecao;
    if (!confirmaRecebimento(ctrc) || !confirmaNotas(dados)) return Objecao{"NOTAS"};
    return {};
}
