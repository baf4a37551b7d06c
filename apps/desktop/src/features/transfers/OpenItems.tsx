import type { OpenWork } from "@quorvex/contracts/companyTransfer";
import { Banner } from "@quorvex/ui/Banner";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";
import { openItemTexts } from "./transfers.ts";

export function OpenItems(work: OpenWork) {
  const t = useT(texts);
  return (["blockers", "warnings"] as const).map(
    (kind) =>
      work[kind].length > 0 && (
        <Banner
          key={kind}
          tone={kind === "blockers" ? "danger" : "warning"}
          title={t(`companyTransfer.${kind}`)}
        >
          <ul className="list-disc pl-4">
            {openItemTexts(work[kind], kind, t).map((text) => (
              <li key={text}>{text}</li>
            ))}
          </ul>
        </Banner>
      ),
  );
}
