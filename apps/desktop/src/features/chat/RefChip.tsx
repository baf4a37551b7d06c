/*
 * Draws a record that a chat message refers to as a small chip. A resolved reference, one with a
 * `label`, becomes a link to the record's page, or a chip with a remove button if the caller
 * passes `onRemove`. A reference without a label shows only its kind and the reason why it can't
 * be named.
 */
import type { ResolvedRef } from "@quorvex/contracts/chat";
import { cn } from "@quorvex/ui/cn.ts";
import { Building2, Lock, User, X } from "lucide-react";
import { Link } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

const CHIP =
  "inline-flex h-6 w-fit max-w-full items-center gap-1.5 rounded-md px-2 text-xs font-medium [&_svg]:size-3.5";
const KINDS = {
  company: { icon: Building2, tint: "bg-hue-blue/15", path: "/company-details" },
  employee: { icon: User, tint: "bg-hue-purple/15", path: "/employee" },
};

interface Props {
  r: ResolvedRef;
  mine?: boolean;
  onRemove?: () => void;
  onOpen?: () => void;
}

export function RefChip({ r, mine, onRemove, onOpen }: Props) {
  const t = useT(texts);
  const kind = t(`chat.ref.${r.kind}`);
  if (!("label" in r)) {
    // `moved` counts only together with `locked`. A reference with neither a label nor `locked` is
    // shown as missing.
    const lockedState = "moved" in r ? "moved" : "locked";
    const state = "locked" in r ? lockedState : "missing";
    // Only a locked employee has a hint of its own. A locked company gets `lockedHint`, and a
    // moved employee gets `movedHint`.
    const hint =
      state === "locked" && r.kind === "employee"
        ? "lockedHintEmployee"
        : (`${state}Hint` as const);
    return (
      <span title={t(`chat.ref.${hint}`)} className={cn(CHIP, "bg-hover text-muted")}>
        {"locked" in r && <Lock />}
        {`${kind} · ${t(`chat.ref.${state}`)}`}
      </span>
    );
  }
  const { icon: Icon, tint, path } = KINDS[r.kind];
  // An empty or absent `sub` is filtered out, so no separator is left hanging after the label.
  const label = [r.label, r.sub].filter(Boolean).join(" · ");
  const content = (
    <>
      <Icon />
      <span className="truncate">{label}</span>
    </>
  );
  // A removable chip isn't a link, so `onOpen` and `mine` have no effect on it.
  if (onRemove) {
    return (
      <span className={cn(CHIP, tint, "pr-0")}>
        {content}
        <button
          type="button"
          title={t("chat.ref.remove")}
          aria-label={t("chat.ref.remove")}
          onClick={onRemove}
          className="grid size-6 place-items-center"
        >
          <X />
        </button>
      </span>
    );
  }
  return (
    <Link
      to={`${path}/${r.id}`}
      title={`${kind}: ${label}`}
      onClick={onOpen}
      className={cn(CHIP, tint, "hover:underline", mine && "border border-line-strong")}
    >
      {content}
    </Link>
  );
}
