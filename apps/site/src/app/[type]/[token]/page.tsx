/*
 * Draws the document behind a shared link. The type in the address is settled first: a P45 is
 * redirected to its own view path and an unknown type is a 404. `LinkedDocument` then opens the
 * link and puts either the P60 form or the HTML content into the same shell.
 */
import { notFound, redirect } from "next/navigation";
import { Suspense } from "react";
import { DocumentPlaceholder } from "../../../components/document/DocumentPlaceholder.tsx";
import { DocumentShell } from "../../../components/document/DocumentShell.tsx";
import { HtmlRenderer } from "../../../components/document/HtmlRenderer.tsx";
import { P60Sheet } from "../../../components/forms/sheets.tsx";
import { isDocumentType, viewPathFor } from "../../../lib/documentTypes.ts";
import { asTaxForm } from "../../../lib/downloads.ts";
import { openLink, secureMetadata } from "../../../lib/openLink.ts";
import { getRequestLocale, readGrant } from "../../../lib/request.ts";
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
  // Missing content becomes an empty string. The styles are worked out from the same string that
  // is drawn, so the two can't differ.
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
  // Once the placeholder is sent, the status is 200 whatever happens, so redirects are decided before.
  if (type === "p45") redirect(viewPathFor(type, token));
  // `redirect` and `notFound` both throw, so nothing below runs for a type that has no page here.
  if (!isDocumentType(type)) notFound();
  // This only creates the element. The link is opened when React renders it, inside or outside the
  // Suspense boundary that is chosen below.
  const document = <LinkedDocument type={type} token={token} />;
  // Without a grant there is no document to wait for, only a redirect.
  if (!(await readGrant(token))) return document;
  return <Suspense fallback={<DocumentPlaceholder />}>{document}</Suspense>;
}
