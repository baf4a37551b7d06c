import type { Metadata } from "next";
import { P45Part3Form } from "../../../components/forms/P45Part3Form.tsx";
import { Preview } from "../../../components/preview/Preview.tsx";
import { NO_ROBOTS } from "../../../lib/metadata.ts";
import { MOCK_P45, MOCK_P45_PART3 } from "../../../lib/mockForms.ts";

export const metadata: Metadata = { title: "P45 Part 3 — Mock Preview", robots: NO_ROBOTS };

export default function P45Part3PreviewPage() {
  return (
    <Preview path="/preview/p45-part3" title="P45 Part 3 — New employee details">
      <P45Part3Form data={MOCK_P45} part3={MOCK_P45_PART3} />
    </Preview>
  );
}
