// Every mode of transport on its whole way through the component, judged by others: the official schemas and xmlsec1.
#include "mdfe/componente.h"

#include "../dfe/oficiais.h"
#include "../dfe/pasta.h"
#include "exemplos.h"

#include <QProcess>
#include <QStandardPaths>

using namespace mdfe;
using namespace exemplos_mdfe;

TEST(Assinado, IsAcceptedByOthersAndStaysSoWhenWrittenAgain)
{
    EXIGE_ESQUEMAS();
    if (QStandardPaths::findExecutable("xmlsec1").isEmpty()) GTEST_SKIP() << "xmlsec1 is not installed";
    const PastaDoPrograma pasta;
    TBrMDFe mdfe;
    mdfe.Configuracoes.Certificados.DadosPFX = Autoridade::pfxDaEmpresa();
    mdfe.Configuracoes.Certificados.Senha = QString("1234");
    mdfe.Configuracoes.Geral.setSSLLib(TSSLLib::libOpenSSL);
    mdfe.Configuracoes.Arquivos.Salvar = false;
    mdfe.Configuracoes.Arquivos.setPathSchemas(inSchemas("mdfe"));
    const auto aceita = [&](const QString &xml) {
        QProcess xmlsec;
        xmlsec.start("xmlsec1", {"--verify", "--id-attr:Id", "infMDFe", "--trusted-pem",
                                 pasta.arquivo("Autoridades.pem"), pasta.gravar("d.xml", xml.toUtf8())});
        return xmlsec.waitForFinished() && xmlsec.exitCode() == 0;
    };

    for (const Exemplo &exemplo : todos()) {
        if (!exemplo.esquemaModal) continue;
        SCOPED_TRACE(exemplo.nome);
        Manifesto &manifesto = mdfe.Manifestos.Add();
        manifesto.MDFe = exemplo.documento;
        manifesto.MDFe.emit_.CNPJCPF = "11222333000181"; // the certificate's
        manifesto.MDFe.Ide.serie = 1;
        manifesto.Assinar();
        EXPECT_NO_THROW(manifesto.Validar());
        const QString xml = manifesto.XMLAssinado();
        EXPECT_TRUE(aceita(xml));
        EXPECT_TRUE(aceita(texto(lido(xml))));
        EXPECT_FALSE(aceita(QString(xml).replace("<UFFim>BA", "<UFFim>SE")));
    }
}
