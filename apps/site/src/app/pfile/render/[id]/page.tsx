/** The page that the main API prints to PDF. It has no placeholder, because the printer trusts the status. */
import { RENDER_COOKIE } from "@quorvex/contracts/publicLink";
import type { Metadata } from "next";
import { cookies } from "next/headers";
import { notFound } from "next/navigation";
import { cache } from "react";
import { P45Sheets, P60Sheet } from "../../../../components/forms/sheets.tsx";
import { renderP45 } from "../../../../lib/api.ts";
import { NO_ROBOTS } from "../../../../lib/metadata.ts";

interface Props {
  params: Promise<{ id: string }>;
}

/** One call a request, shared by the title and the page. */
const loadForm = cache(async (id: string) => {
  const answer = await renderP45(id, (await cookies()).get(RENDER_COOKIE)?.value);
  return answer.success && answer.doc?.data ? answer.doc : null;
});

export async function generateMetadata({ params }: Props): Promise<Metadata> {
  const form = await loadForm((await params).id);
  if (!form) return { robots: NO_ROBOTS };
  return { title: { absolute: form.type === "p60" ? "P60" : "P45" }, robots: NO_ROBOTS };
}

export default async function PrintPage({ params }: Props) {
  const form = await loadForm((await params).id);
  if (!form) notFound();
  return (
    <main className="bg-white">
      {form.type === "p60" ? <P60Sheet data={form.data} /> : <P45Sheets data={form.data} />}
    </main>
  );
}
