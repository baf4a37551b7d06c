import type { Metadata } from "next";
import { P45Form } from "../../../components/forms/P45Form.tsx";
import { Preview } from "../../../components/preview/Preview.tsx";
import { NO_ROBOTS } from "../../../lib/metadata.ts";
import { MOCK_P45 } from "../../../lib/mockForms.ts";

export const metadata: Metadata = { title: "P45 — Mock Preview", robots: NO_ROBOTS };

export default function P45PreviewPage() {
  return (
    <Preview path="/preview/p45" title="P45 Details of Employee Leaving Work">
      <P45Form data={MOCK_P45} />
    </Preview>
  );
}
