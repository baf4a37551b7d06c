import { notFound, redirect } from "next/navigation";
import { Suspense } from "react";
import { DocumentPlaceholder } from "../../../components/document/DocumentPlaceholder.tsx";
import { DocumentShell } from "../../../components/document/DocumentShell.tsx";
import { HtmlRenderer } from "../../../components/document/HtmlRenderer.tsx";
import { P60Sheet } from "../../../components/forms/sheets.tsx";
import { isDocumentType, viewPathFor } from "../../../lib/documentTypes.ts";
import { asTaxForm } from "../../../lib/downloads.ts";
import { openLink, secureMetadata } from "../../../lib/openLink.ts";
import { getRequestLocale } from "../../../lib/request.ts";
import { utilityCssFor } from "../../../lib/utilityCss.ts";
import type { DocumentType } from "../../../types/document.ts";

export const generateMetadata = secureMetadata;

async function LinkedDocument({ type, token }: { type: DocumentType; token: string }) {
  const doc = await openLink(type, token);
  const frame = { locale: await getRequestLocale(), docType: type, token };
  if (doc.format === "p60-data") {
    return (
      <DocumentShell doc={asTaxForm(doc, "p60", token)} {...frame}>
        <P60Sheet data={doc.data} />
      </DocumentShell>
    );
  }
  const content = doc.content ?? "";
  return (
    <DocumentShell doc={doc} {...frame}>
      <HtmlRenderer
        content={content}
        utilityCss={await utilityCssFor(content)}
        watermark={doc.watermark}
        docType={type}
      />
    </DocumentShell>
  );
}

export default async function LinkViewPage({
  params,
}: {
  params: Promise<{ type: string; token: string }>;
}) {
  const { type, token } = await params;
  // Decided before the placeholder is sent: after that, the status is 200 whatever happens.
  if (type === "p45") redirect(viewPathFor(type, token));
  if (!isDocumentType(type)) notFound();
  return (
    <Suspense fallback={<DocumentPlaceholder />}>
      <LinkedDocument type={type} token={token} />
    </Suspense>
  );
}
