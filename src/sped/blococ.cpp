#include "sped/blococ.h"

#include "base/rotinas.h"
#include "base/validator.h"

namespace Sped {

namespace {

// Once for a list of registers that does not belong there; it is written all the same.
void indevido(Escrita &e, const QString &quando)
{
    if (e.primeiro)
        e.falha("O Registro %1 não deve ser gerado em movimentações de %2, conforme ATO COTEPE 09/08", e.codigo(),
                quando);
}

void soEntrada(Escrita &e)
{
    if (e.acima<RegistroC100>().IND_OPER == tpSaidaPrestacao)
        indevido(e, QStringLiteral("saída, no Perfil A e no Perfil B"));
}

void soSaida(Escrita &e)
{
    if (e.acima<RegistroC100>().IND_OPER == tpEntradaAquisicao)
        indevido(e, QStringLiteral("entrada, no Perfil A e no Perfil B"));
}

void soEntradaForaDoPerfilC(Escrita &e)
{
    if (e.acima<RegistroC100>().IND_OPER == tpSaidaPrestacao || e.IND_PERFIL == pfPerfilC)
        indevido(e, QStringLiteral("saída ou Perfil C"));
}

// Consumption classes by model: electricity and gas share one list, water has its own.
bool classeValida(const QString &modelo, const QString &classe)
{
    const QStringView classes = modelo == u"06" || modelo == u"28" ? u"01 02 03 04 05 06 07 08"
                                : modelo == u"29"
                                    ? u"00 01 02 03 04 05 06 07 20 21 22 23 24 25 26 27 80 90 91 92 93 94 95 96 97 99"
                                    : u"";
    return classe.size() == 2 && classes.split(u' ').contains(classe);
}

} // namespace

void foraDoPerfil(Escrita &e, TBrIndPerfil perfil, Movimentos movimentos)
{
    if (e.IND_PERFIL != perfil) return;
    const QString nome = perfil == pfPerfilA ? QStringLiteral("Perfil A") : QStringLiteral("Perfil B");
    indevido(e, movimentos == Saidas ? QStringLiteral("saída, no %1").arg(nome)
                                     : QStringLiteral("entrada nem saída, no %1 ").arg(nome));
}

void RegistroC495::confere(Escrita &e)
{
    if (e.primeiro && e.desde(Dia(2014, 1, 1)) && e.UF == u"BA")
        e.falha("A partir de 01/01/2014, os contribuintes situados na Bahia obrigados a este registro devem "
                "apresentar o registro C425.");
}

void RegistroC100::confere(Escrita &e)
{
    if (COD_MOD == u"55" && COD_SIT != sdDoctoNumInutilizada && CHV_NFE.trimmed().isEmpty())
        e.falha("(C-C100) Nota: %1\r\n         Série: %2\r\n         Emitida no dia: %3\r\n"
                "         Modelo: %4\r\n         ChaveNF: %5\r\n",
                NUM_DOC, SER, DataParaTexto(DT_DOC), COD_MOD, CHV_NFE);
    if (semEfeito(COD_SIT)) {
        DT_DOC = DT_E_S = QDate();
        IND_FRT = tfNenhum;
        IND_PGTO = tpNenhum;
    }
}

void RegistroC105::confere(Escrita &e)
{
    if (!Validator::stateCode(UF)) e.falha("(C-C105) UF DESTINO: A UF \"%1\" informada é inválida", UF);
}

void RegistroC120::confere(Escrita &e) { soEntrada(e); }
void RegistroC130::confere(Escrita &e) { soSaida(e); }
void RegistroC160::confere(Escrita &e) { soSaida(e); }
void RegistroC165::confere(Escrita &e) { soSaida(e); }
void RegistroC180::confere(Escrita &e) { soEntradaForaDoPerfilC(e); }
void RegistroC181::confere(Escrita &e) { soEntradaForaDoPerfilC(e); }

void RegistroC425::confere(Escrita &e)
{
    if (e.primeiro && e.IND_PERFIL == pfPerfilA) e.falha("O Registro C425 não é obrigatório no Perfil A.");
    if (!e.itens.contains(COD_ITEM))
        e.falha("(C-C425) ITENS: O código do item \"%1\" não existe no registro 0200", COD_ITEM);
}

void RegistroC500::confere(Escrita &e)
{
    if (COD_MOD != u"06" && COD_MOD != u"28" && COD_MOD != u"29")
        e.falha("Registro C500: O código do modelo \"%1\" não está na lista de valores válidos \"[06, 28, 29]\"",
                COD_MOD);
    if (!classeValida(COD_MOD, COD_CONS))
        e.falha("Registro C500: Se o modelo for 06 (energia elétrica) ou 28 (gás canalizado), os valores "
                "válidos são \"[01, 02, 03, 04, 05, 06, 07, 08]\". Se o modelo for 29 (água canalizada), o "
                "valor deve constar da Tabela 4.4.2 do Ato COTEPE/ICMS nº 09, de 18 de abril de 2008");
    if (COD_MOD != u"66") FIN_DOCe = fedcNaoDefinida;
    if (IND_OPER == tpEntradaAquisicao) IND_DEST = TBrIndicadorDestinatarioAcessante(3); // an empty field
}

void RegistroC800::confere(Escrita &)
{
    if (semEfeito(COD_SIT))
        for (auto *valor : {&VL_PIS, &VL_COFINS, &VL_PIS_ST, &VL_COFINS_ST}) valor->reset();
}

} // namespace Sped
