import { Download, FileCheck } from "lucide-react";
import type { Metadata } from "next";
import { CardPage } from "../../../components/CardPage.tsx";
import { PRIMARY_BUTTON } from "../../../components/styles.ts";
import { downloadRouteFor } from "../../../lib/documentTypes.ts";
import { formatFileSize, joinParts } from "../../../lib/formats.ts";
import { openLink, secureMetadata } from "../../../lib/openLink.ts";
import { getRequestTexts } from "../../../lib/request.ts";

export async function generateMetadata(): Promise<Metadata> {
  const metadata = await secureMetadata();
  const title = `Quorvex — ${metadata.title}`;
  return { ...metadata, openGraph: { title, siteName: "Quorvex", type: "website" } };
}

export default async function SharedFilePage({ params }: { params: Promise<{ token: string }> }) {
  const { token } = await params;
  const doc = await openLink("file", token);
  const { locale, messages } = await getRequestTexts();
  const { title, description, download } = messages.fileReady;
  const size = doc.format === "file" ? formatFileSize(doc.size) : "";
  return (
    <CardPage
      locale={locale}
      brand={messages.brand}
      icon={FileCheck}
      title={title}
      description={description}
    >
      <div className="rounded-lg border bg-sunken px-4 py-3">
        <p className="truncate font-medium" title={doc.title}>
          {doc.title}
        </p>
        <p className="mt-0.5 text-sm text-muted">{joinParts(" · ", doc.company.name, size)}</p>
      </div>
      <a href={downloadRouteFor("file", token)} className={PRIMARY_BUTTON}>
        <Download />
        {download}
      </a>
    </CardPage>
  );
}
