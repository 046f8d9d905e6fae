#include "sped/bloco0.h"

#include "base/municipalities.h"
#include "base/rotinas.h"
#include "base/validator.h"

namespace Sped {

namespace {

// Persons have one document or the other, so an empty one is right.
bool cpfValido(const QString &cpf) { return cpf.isEmpty() || Validator::cpf(cpf); }
bool cnpjValido(const QString &cnpj) { return cnpj.isEmpty() || Validator::cnpj(cnpj); }

bool municipioConhecido(int codigo) { return codigo == Municipality::abroad || Municipality::byCode(codigo); }

} // namespace

void Registro0000::confere(Escrita &e)
{
    DT_INI = e.DT_INI;
    DT_FIN = e.DT_FIN;
    e.COD_VER = COD_VER;
    e.IND_PERFIL = IND_PERFIL;
    e.IND_ATIV = IND_ATIV;
    e.UF = UF;

    if (!cnpjValido(CNPJ)) e.falha("(0-0000) ENTIDADE: O CNPJ \"%1\" digitado é inválido", CNPJ);
    if (!cpfValido(CPF)) e.falha("(0-0000) ENTIDADE: O CPF \"%1\" digitado é inválido", CPF);
    if (!Validator::stateCode(UF)) e.falha("(0-0000) ENTIDADE: A UF \"%1\" digitada é inválida", UF);
    if (!Validator::stateRegistration(IE, UF))
        e.falha("(0-0000) ENTIDADE: A inscrição estadual \"%1\" digitada é inválida", IE);
    if (!municipioConhecido(COD_MUN))
        e.falha("(0-0000) ENTIDADE: O código do município \"%1\" digitado é inválido", COD_MUN);
}

void Registro0002::confere(Escrita &e)
{
    if (CLAS_ESTAB_IND.isEmpty())
        e.falha("(0-0002) Para contribuinte industrial ou equiparado a industrial deve ser informada a "
                "classificação do estabelecimento conforme tabela 4.5.5");
}

void Registro0005::confere(Escrita &e)
{
    if (!Validator::postalCode(CEP, e.UF))
        e.falha("(0-0005) COMPLEMENTO DA ENTIDADE \"%1\": O CEP \"%2\" digitado é inválido para a "
                "unidade da federação \"%3\"",
                FANTASIA, CEP, e.UF);
}

void Registro0015::confere(Escrita &e)
{
    if (!Validator::stateCode(UF_ST))
        e.falha("(0-0015) CONTRIBUINTE SUBSTITUTO: A UF \"%1\" digitada é inválida", UF_ST);
    if (!Validator::stateRegistration(IE_ST, UF_ST))
        e.falha("(0-0015) CONTRIBUINTE SUBSTITUTO: A inscrição estadual \"%1\" digitada é inválida", IE_ST);
}

void Registro0100::confere(Escrita &e)
{
    if (!cpfValido(CPF)) e.falha("(0-0100) CONTADOR: %1, o CPF \"%2\" digitado é inválido", NOME, CPF);
    if (!cnpjValido(CNPJ)) e.falha("(0-0100) CONTADOR: %1, o CNPJ \"%2\" digitado é inválido", NOME, CNPJ);
    if (!municipioConhecido(COD_MUN))
        e.falha("(0-0100) CONTADOR: %1, o código do município \"%2\" digitado é inválido", NOME, COD_MUN);
    if (NOME.isEmpty()) e.falha("(0-0100) CONTADOR: O nome do contabilista/escritório é obrigatório");
}

void Registro0150::confere(Escrita &e)
{
    if (COD_PAIS != u"01058" && COD_PAIS != u"1058") COD_MUN = Municipality::abroad;

    const QString documento = CNPJ + CPF;
    if (!cnpjValido(CNPJ)) e.falha("(0-0150) %1-%2, o CNPJ \"%3\" digitado é inválido", COD_PART, NOME, CNPJ);
    if (!cpfValido(CPF)) e.falha("(0-0150) %1-%2, o CPF \"%3\" digitado é inválido", COD_PART, NOME, CPF);
    if (NOME.isEmpty()) e.falha("(0-0150) O nome do participante com CPF/CNPJ %1 é obrigatório", documento);
    if (ENDERECO.isEmpty())
        e.falha("(0-0150) O endereço do participante \"%1 - %2 - CPF/CNPJ %3\" é obrigatório", COD_PART, NOME,
                documento);
}

void Registro0175::confere(Escrita &e)
{
    if (DT_ALT < e.DT_INI || DT_ALT > e.DT_FIN)
        e.falha("(0-0175) ALTERAÇÃO NO CADASTRO DE CLIENTES/FORNECEDORES: A data da alteração deve estar "
                "no intervalo de: %1 a %2",
                DataParaTexto(e.DT_INI), DataParaTexto(e.DT_FIN));
}

void Registro0200::confere(Escrita &e)
{
    e.itens.insert(COD_ITEM);
    if (COD_GEN.isEmpty()) return;
    COD_GEN = COD_GEN.rightJustified(2, u'0');
    if (COD_GEN.size() != 2 || SoNumeros(COD_GEN).size() != 2)
        e.falha("(0-0200) O código do gênero \"%1\" digitado é inválido! Produto %2 %3", COD_GEN, COD_BARRA,
                DESCR_ITEM);
}

void Registro0500::confere(Escrita &e)
{
    if (!QStringView(u"01,02,03,04,05,09,10,99").contains(COD_NAT_CC))
        e.falha("(0-0500) O código da natureza da conta/grupo de contas \"%1\" digitado é inválido", COD_NAT_CC);
    if (IND_CTA != u"S" && IND_CTA != u"A")
        e.falha("(0-0500) O indicador \"%1\" do tipo de conta deve ser S ou A", IND_CTA);
}

} // namespace Sped
