// The branches, with what tax documents say about them.
#include "app/BancosDasFiliais.h"
#include "app/Documento.h"
#include "app/Endereco.h"
#include "app/FormRegistry.h"
#include "app/MesAberto.h"
#include "app/RotinasSistema.h"
#include "app/Vigencia.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "dfe/certificados.h"

class TfrmCadFilial : public TFrModeloCadastro
{
public:
    TfrmCadFilial()
    {
        Titulo("Cadastro de Filiais");
        TbPrincipal.select("SELECT FILIAL.*, UF.DESCRICAO AS UF FROM FILIAL LEFT JOIN UF ON UF.COD_UF = FILIAL.COD_UF")
            .key("COD_FILIAL").key("CNPJ").editable()
            .orderedBy("COD_FILIAL", "Código").orderedBy("APELIDO", "Apelido").orderedBy("CNPJ", "CNPJ")
            .orderedBy("RAZAO_SOCIAL", "Razão Social").orderedBy("CIDADE", "Cidade")
            .orderedBy({"UF", "UF.DESCRICAO", "UF.DESCRICAO DESC", "UF"}).orderedBy("STATUS", "Ativa");
        Maiusculas({"IMAGEM_CABECALHO", "CERTIFICADO_DIGITAL", "PASTA_XML_COMPARTILHADOS"});
        Sentenca("A FILIAL", {"COD_FILIAL", "APELIDO"});
        AoInserir([](DataSet &linha) {
            linha.set("COD_FILIAL", ProximoCodigo("FILIAL", "COD_FILIAL"));
            linha.setFlag("STATUS", true);
        });
        AoGravar(venceComOCertificado);

        Documento(*this, edtCnpj, {});
        Manutencao
            .row(edtCodigo.bind("COD_FILIAL").required("Informe o código").rule([this] { return codigoServe(); }),
                 edtCnpj.bind("CNPJ").required("Informe o CNPJ"),
                 edtApelido.bind("APELIDO").required("Informe o apelido").first(),
                 cbxAtiva.bind("STATUS").says("Ativa").rule([this] { return cbxAtiva.isChecked() || PodeExcluir(); }))
            .row(edtRazaoSocial.bind("RAZAO_SOCIAL").required("Informe a Razão Social"),
                 edtInscricao.bind("INSCRICAO").label("Inscrição Estadual"),
                 edtValeDesde.bind("VALE_DESDE").rule([this] { return jaVale(); })
                     .hint("Os meses de antes ficam com os dados que a filial tinha. Vazio: valem para todos"))
            .row(edtResponsavel.bind("RESPONSAVEL").label("Responsável"),
                 edtTelefone1.bind("TELEFONE1").label("Telefone 1"),
                 edtTelefone2.bind("TELEFONE2"),
                 edtEmail.bind("EMAIL"))
            .section("Endereço");
        endereco.monta(Manutencao, {.inicio = ""});
        endereco.edtUF.required("Informe a UF");
        Manutencao.section("Documentos fiscais e impressos")
            .row(edtRntrc.bind("RNTRC"),
                 together(edtCertificado.bind("CERTIFICADO_DIGITAL").label("Número de série do certificado")
                              .onSearch([this] { escolheCertificado(); }),
                          btnCertificado.action({}, "certificado", [this] { escolheCertificado(); })
                              .hint("Certificados instalados").whileEditing()),
                 edtVencimento.bind("CTE_VENCIMENTO_CERTIFICADO").label("Vencimento"))
            .row(edtPastaXml.folder().bind("PASTA_XML_COMPARTILHADOS"),
                 edtImagem.file("Imagens (*.jpg *.jpeg *.png *.bmp)").bind("IMAGEM_CABECALHO")
                     .label("Cabeçalho do recibo de autônomo")
                     .hint("Da pasta do sistema o DACTE tem cte/Logo.bmp, e os outros impressos, Cabecalho.jpg"),
                 edtIdentificador.bind("IDENTIFICADOR").label("Local nas minutas"));
        FormCreate();
    }
    // What was changed about the working branch is seen at once.
    ~TfrmCadFilial() override { RelerTabela(Dados->qrFilial, "COD_FILIAL"); }

    // Beside a new installation's own branch, which stays empty, the bills would find neither route nor certificate.
    void BtInserirClick() override
    {
        const QString vazia = "00000000000000";
        const QVariant daInstalacao = Dados->IB_Frelvano.value("select APELIDO from FILIAL where CNPJ = :vazia",
                                                               {{"vazia", vazia}});
        if (daInstalacao.isNull()
            || !Message::goesBack("A filial " + daInstalacao.toString() + ", que veio com a instalação, ainda não tem "
                                  "os dados da empresa,\r\ne é nela que o sistema trabalha. Deseja completá-la?"))
            return TFrModeloCadastro::BtInserirClick();
        if (!Localiza("CNPJ", vazia)) return;
        BtEditarClick();
        btnEditar2Click();
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtCnpj, edtApelido, edtRazaoSocial, edtInscricao, edtResponsavel, edtTelefone1, edtTelefone2,
             edtEmail, edtRntrc, edtCertificado, edtIdentificador)
    CONTROLS(PathEdit, edtPastaXml, edtImagem)
    CONTROLS(DateEdit, edtVencimento, edtValeDesde)
    CONTROLS(CheckBox, cbxAtiva)
    CONTROLS(Button, btnCertificado)
    Endereco endereco{this};

protected:
    bool Confere() override
    {
        return TFrModeloCadastro::Confere() && daEmpresa()
               && (!eOutra() || OfereceInicio(edtValeDesde, TbPrincipal, "dados")) && desativa();
    }
    // Nor may it be made inactive: who works as this branch would go on in another one without knowing.
    bool PodeExcluir() override
    {
        const QVariant esta = TbPrincipal.oldValue("COD_FILIAL");
        if (esta == Dados->qrFilial.value("COD_FILIAL"))
            Message::warning("Esta é a sua filial de trabalho.\r\nMude para outra antes de desativá-la ou excluí-la.");
        else if (esta == Dados->tbConfig.value("COD_FILIAL"))
            Message::warning("O sistema é aberto nesta filial.\r\n"
                             "Escolha outra em Parâmetros, Geral, antes de desativá-la ou excluí-la.");
        else return true;
        return false;
    }

private:
    // A family's second company would be taxed and insured as the first one, and invoice its freights.
    bool daEmpresa()
    {
        const QString raiz = TbPrincipal.string("CNPJ").left(8);
        if (TbPrincipal.oldValue("CNPJ").toString().startsWith(raiz)) return true;
        const QString outra = Dados->IB_Frelvano
                                  .value("select first 1 APELIDO from FILIAL where STATUS = 'T' "
                                         "and COD_FILIAL is distinct from :esta and CNPJ not starting with :raiz "
                                         "and CNPJ > '00000000000000' order by COD_FILIAL",
                                         {{"esta", TbPrincipal.oldValue("COD_FILIAL")}, {"raiz", raiz}})
                                  .toString();
        return outra.isEmpty()
               || edtCnpj.confirm("Este CNPJ não é da empresa da filial " + outra + ".\r\n\r\n"
                                  "O sistema atende uma empresa só: as filiais têm o mesmo regime tributário\r\n"
                                  "e a mesma seguradora, e uma duplicata cobra os CTRC de todas elas.\r\n"
                                  "Outra empresa precisa de uma instalação própria.\r\n\r\n"
                                  "Deseja continuar?");
    }
    // Much is done by the branch itself alone, and nobody can change to an inactive one.
    bool desativa()
    {
        return cbxAtiva.isChecked() || TbPrincipal.oldValue("STATUS") != "T"
               || Message::confirm("Ninguém trabalha em uma filial inativa. Encerre antes os seus manifestos,\r\n"
                                   "corrija ou cancele os seus CTRC e gere os seus livros e o SPED do último mês.\r\n"
                                       + contasAbertas() + rotasPerdidas() + osDela() + "\r\nDeseja desativá-la?",
                                   Message::Answer::No);
    }
    // The last rent falls due when nobody works there any more, and no other branch lists it.
    QString contasAbertas() const
    {
        const DataRow contas = Dados->IB_Frelvano.row(
            "select count(*) as QUANTAS, sum(VALOR_A_PAGAR) as VALOR, max(DATA_VENCIMENTO) as ULTIMA "
            "from CONTAS_FINANCEIRO where COD_FILIAL = :filial and DATA_REALIZADO is null "
            "and TABELA_RELACIONADA = 'CONTAS_PAGAR'", {{"filial", TbPrincipal.value("COD_FILIAL")}});
        return contas["QUANTAS"].toInt() == 0
                   ? QString()
                   : QStringLiteral("\r\nSó quem trabalha nela vê as suas contas a pagar: %1 em aberto, que somam %2,"
                                    "\r\ncom vencimento até %3.\r\n")
                         .arg(contas["QUANTAS"].toString(), contas["VALOR"].value<Money>().toText(),
                              DataParaTexto(contas["ULTIMA"].toDate()));
    }
    // A bill is offered the routes between active branches alone.
    QString rotasPerdidas() const
    {
        return lista("Os CTRC das outras filiais ficam sem estas rotas. Para mantê-las, dê-lhes\r\n"
                     "antes outra Filial de Destino (Cadastro, Transporte, Rotas):",
                     "select DESCRICAO as NOME from ROTA "
                     "where COD_FILIAL_DESTINO = :filial and COD_FILIAL_ORIGEM <> :filial order by COD_ROTA");
    }
    // They would issue another branch's bills without knowing, and few may change to their new one.
    QString osDela() const
    {
        return lista("Quem é dela começaria a trabalhar em outra filial. Informe antes a sua nova\r\n"
                     "(Cadastro, Usuários, Cadastro):",
                     "select NOME from USUARIO where COD_FILIAL = :filial and UCTYPEREC = 'U' "
                     "and UCINATIVE is distinct from 1 order by NOME");
    }
    // Empty where the branch has none.
    QString lista(const QString &oQueFazer, const QString &quais) const
    {
        QStringList nomes;
        for (const DataRow &row : Dados->IB_Frelvano.rows(quais, {{"filial", TbPrincipal.value("COD_FILIAL")}}))
            nomes << row["NOME"].toString();
        return nomes.isEmpty() ? QString() : "\r\n" + oQueFazer + "\r\n" + Message::list(nomes, 10) + "\r\n";
    }
    // Whether books and tax files of before would name it otherwise now.
    bool eOutra() const
    {
        const auto mudou = [this](const char *coluna) {
            return TbPrincipal.isModified(coluna) && !TbPrincipal.oldValue(coluna).toString().isEmpty();
        };
        const auto documentos = [this](const char *tabela, const char *dia) {
            const QString algum = QStringLiteral("select first 1 1 from %1 where COD_FILIAL = :filial and %2 < :mes");
            return !Dados->IB_Frelvano.value(algum.arg(tabela, dia), {{"filial", TbPrincipal.value("COD_FILIAL")},
                                                                      {"mes", PrimeiroDoMes(Clock::today())}})
                        .isNull();
        };
        return std::ranges::any_of(std::array{"CNPJ", "RAZAO_SOCIAL", "INSCRICAO", "ENDERECO_CIDADE_IBGE", "COD_UF"},
                                   mudou)
               && (documentos("CTRC", "DATA_EMISSAO") || documentos("NF_ENTRADA", "DATA_ENTRADA"));
    }
    // CT-e have the new data at once.
    bool jaVale()
    {
        return edtValeDesde.date() <= Clock::today()
               || edtValeDesde.refuse("Os documentos saem com estes dados desde já.\r\n"
                                      "Informe a mudança no dia em que ela começar a valer");
    }
    void escolheCertificado()
    {
        const QString serial = Certificados::escolha()(edtCertificado.text());
        if (serial.isEmpty()) return;
        edtCertificado.setValue(serial);
        edtVencimento.setValue(Certificados::abrir(serial)->dados().DataVenc.date());
    }
    // One whose number was typed or pasted, as that of another branch, would keep the former one's day.
    static void venceComOCertificado(DataSet &filial)
    {
        if (!filial.isModified("CERTIFICADO_DIGITAL") || filial.isModified("CTE_VENCIMENTO_CERTIFICADO")) return;
        const QString serie = filial.string("CERTIFICADO_DIGITAL").remove(u' ').toUpper();
        for (const TDadosCertificado &um : Certificados::instalados())
            if (um.NumeroSerie == serie) filial.set("CTE_VENCIMENTO_CERTIFICADO", um.DataVenc.date());
    }
    // The codes of users and of service calls end in its two digits.
    bool codigoServe()
    {
        if (edtCodigo.number() < 1 || edtCodigo.number() > 99)
            return edtCodigo.refuse("O código da filial vai de 1 a 99");
        const qint64 matriz = Matriz(), antes = TbPrincipal.oldValue("COD_FILIAL").toLongLong();
        const bool abreMenor = edtCodigo.number() < matriz && TbPrincipal.string("STATUS") != u"F";
        if (TrocaDados() && (abreMenor || (antes == matriz && edtCodigo.number() != antes)))
            return edtCodigo.refuse(QStringLiteral("As filiais trocam dados através da filial %1, a de menor código: "
                                                   "ela precisa continuar a ser a menor").arg(matriz));
        // Not Repetido(): that knows a branch by its CNPJ, which two may share.
        const bool livre = edtCodigo.value() == TbPrincipal.oldValue("COD_FILIAL")
                           || Dados->IB_Frelvano.value("select 1 from FILIAL where COD_FILIAL = :codigo",
                                                       {{"codigo", edtCodigo.value()}}).isNull();
        return livre || edtCodigo.refuse("Código já cadastrado", Message::Kind::Error);
    }
};
REGISTER_FORM(TfrmCadFilial);
