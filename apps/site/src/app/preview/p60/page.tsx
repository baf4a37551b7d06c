import type { Metadata } from "next";
import { P60Form } from "../../../components/forms/P60Form.tsx";
import { Preview } from "../../../components/preview/Preview.tsx";
import { NO_ROBOTS } from "../../../lib/metadata.ts";
import { MOCK_P60 } from "../../../lib/mockForms.ts";

export const metadata: Metadata = { title: "P60 — Mock Preview", robots: NO_ROBOTS };

export default async function P60PreviewPage({
  searchParams,
}: {
  searchParams: Promise<{ year?: string | string[] }>;
}) {
  const { year } = await searchParams;
  const isYear = typeof year === "string" && /^20\d{2}$/u.test(year);
  return (
    <Preview path="/preview/p60" title="P60 End of Year Certificate">
      <P60Form data={isYear ? { ...MOCK_P60, taxYearTo: `5 April ${year}` } : MOCK_P60} />
    </Preview>
  );
}
