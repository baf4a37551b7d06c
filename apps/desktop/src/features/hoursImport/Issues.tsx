import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import { cn } from "@quorvex/ui/cn.ts";
import { TONE_TEXT, TONE_TINT } from "@quorvex/ui/tone.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { issueText } from "./importTexts.ts";
import { texts } from "./texts.ts";

const TONE_OF_LEVEL = { error: "danger", warning: "warning", info: "info" } as const;

export function Issues({ list }: { list: readonly ImportIssue[] }) {
  const t = useT(texts);
  const chips = new Map(list.map((issue) => [issueText(t, issue), TONE_OF_LEVEL[issue.level]]));
  return [...chips].map(([text, tone]) => (
    <span
      key={text}
      className={cn("rounded-md px-2 py-0.5 text-xs font-medium", TONE_TINT[tone], TONE_TEXT[tone])}
    >
      {text}
    </span>
  ));
}
