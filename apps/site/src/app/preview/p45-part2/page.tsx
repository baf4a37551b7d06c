import type { Metadata } from "next";
import { P45Part2Form } from "../../../components/forms/P45Part2Form.tsx";
import { Preview } from "../../../components/preview/Preview.tsx";
import { NO_ROBOTS } from "../../../lib/metadata.ts";
import { MOCK_P45 } from "../../../lib/mockForms.ts";

export const metadata: Metadata = { title: "P45 Part 2 — Mock Preview", robots: NO_ROBOTS };

export default function P45Part2PreviewPage() {
  return (
    <Preview path="/preview/p45-part2" title="P45 Part 2 — Copy for new employer">
      <P45Part2Form data={MOCK_P45} />
    </Preview>
  );
}
