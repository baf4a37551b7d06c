/*
 * Copies a text on click and confirms it with a tick and a short note. Several buttons can share
 * one `copier`, which remembers the copied label, so the confirmation shows only at the button
 * whose label matches.
 */
import { Check, Copy, type LucideIcon } from "lucide-react";
import type { Copier } from "../../shared/hooks/useCopied.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

type Props = {
  /** The button's accessible name, unique among those that share `copier`. */
  label: string;
  text: string;
  copier: Copier;
  icon?: LucideIcon;
};

export function CopyButton({ label, text, copier, icon = Copy }: Props) {
  const t = useT(texts);
  // Two buttons with the same label and copier would both show the tick.
  const isCopied = copier.copied === label;
  const Icon = isCopied ? Check : icon;
  // The `output` element stays in the page and only its text comes and goes, which lets screen
  // readers announce it; while empty it is hidden.
  return (
    <span className="relative inline-flex shrink-0">
      <button
        type="button"
        aria-label={label}
        title={label}
        onClick={() => copier.copy(label, text)}
        className="grid size-6 place-items-center rounded-md text-subtle hover:bg-hover hover:text-ink"
      >
        <Icon className="size-3.5" />
      </button>
      <output className="absolute right-0 bottom-full rounded-md bg-ink px-1.5 py-0.5 text-xs whitespace-nowrap text-surface empty:hidden">
        {isCopied && t("common.copied")}
      </output>
    </span>
  );
}
