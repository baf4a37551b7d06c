/*
 * Shows FPS warnings in one banner, split into values left out and notices.
 */
import { Banner } from "@quorvex/ui/Banner";
import { useT } from "../../shared/i18n/language.tsx";
import { type FpsEntry, NOTICE, omittedWarnings, ownSentence } from "./fpsMessages.ts";
import { texts } from "./texts.ts";

/** Values that the FPS leaves out, and notices. Neither stops the run. */
export function FpsWarnings({ warnings }: { warnings: readonly FpsEntry[] | null | undefined }) {
  const t = useT(texts);
  // Drops entries with an unrelated code or without a sentence, so every entry that is left fits
  // one of the two groups.
  const kept = omittedWarnings(warnings);
  if (kept.length === 0) return null;

  function group(title: string, ofNotices: boolean) {
    const entries = kept.filter(({ code = "" }) => NOTICE.test(code) === ofNotices);
    // Several entries can carry the same sentence. The set shows it once, which also keeps the
    // sentence usable as the list key.
    const sentences = [...new Set(entries.map((entry) => ownSentence(entry, t.language)))];
    if (sentences.length === 0) return null;
    return (
      <div className="not-first:mt-2">
        <p className="font-semibold">{title}</p>
        <ul className="list-disc pl-4">
          {sentences.map((sentence) => (
            <li key={sentence}>{sentence}</li>
          ))}
        </ul>
      </div>
    );
  }

  return (
    <Banner tone="warning">
      {group(t("companyRefs.fpsWarningsTitle"), false)}
      {group(t("companyRefs.fpsNoticesTitle"), true)}
    </Banner>
  );
}
