import { DocumentShell } from "../../../components/document/DocumentShell.tsx";
import { P45Sheets } from "../../../components/forms/sheets.tsx";
import { asTaxForm } from "../../../lib/downloads.ts";
import { openLink, redirectToError, secureMetadata } from "../../../lib/openLink.ts";
import { getRequestLocale } from "../../../lib/request.ts";

export const generateMetadata = secureMetadata;

export default async function P45ViewPage({ params }: { params: Promise<{ token: string }> }) {
  const { token } = await params;
  const doc = await openLink("p45", token);
  if (doc.format !== "p45-data") redirectToError("SERVER_ERROR");
  return (
    <DocumentShell
      doc={asTaxForm(doc, "p45", token)}
      locale={await getRequestLocale()}
      docType="p45"
      token={token}
    >
      <P45Sheets data={doc.data} />
    </DocumentShell>
  );
}
