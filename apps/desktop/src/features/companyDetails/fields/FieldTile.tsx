import { cn } from "@quorvex/ui/cn.ts";
import { controlClass } from "@quorvex/ui/styles.ts";
import { type KeyboardEvent, useRef, useState } from "react";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import type { Copier } from "../../../shared/hooks/useCopied.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { CopyButton } from "../../companies/CopyButton.tsx";
import { texts as companyTexts } from "../../companies/texts.ts";
import { texts } from "../texts.ts";

export interface Tile {
  label: string;
  /** The stored value, with which the editor starts; "" if there is none. */
  editValue: string;
  /** What is shown and copied, if that differs from `editValue`. */
  shown?: string;
  options?: { value: string; label: string }[];
  multiline?: boolean;
}

type Props = {
  tile: Tile;
  copier: Copier;
  /** Without it the tile is read only. */
  onSave?: (text: string) => void;
};

export function FieldTile({ tile, copier, onSave }: Props) {
  const t = useT(texts);
  const companyT = useT(companyTexts);
  const { label, shown = tile.editValue } = tile;
  const [isEditing, setEditing] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const value = (
    <span className={cn("min-w-0 wrap-anywhere whitespace-pre-line", !shown && "text-subtle")}>
      {shown || NO_VALUE}
    </span>
  );

  function finish(text: string | null, byKey: boolean) {
    setEditing(false);
    if (text !== null) onSave?.(text);
    if (byKey) requestAnimationFrame(() => button.current?.focus());
  }

  return (
    <div className="min-w-0">
      <dt className="text-xs text-muted">{label}</dt>
      <dd className="flex min-h-8 items-center">
        {isEditing && <Editor tile={tile} onFinish={finish} />}
        {!isEditing && !onSave && value}
        {!isEditing && onSave && (
          <button
            ref={button}
            type="button"
            onClick={() => setEditing(true)}
            className="-ml-2 flex min-w-8 rounded-md px-2 py-1 text-left hover:bg-hover"
          >
            <span className="sr-only">{t("companyDetails.edit", { label })}: </span>
            {value}
          </button>
        )}
        {!isEditing && shown && (
          <CopyButton
            label={companyT("companyCard.copy", { label })}
            text={shown}
            copier={copier}
          />
        )}
      </dd>
    </div>
  );
}

/** Enter and leaving save; Escape ends with null. Whichever comes first counts. */
function Editor({
  tile,
  onFinish,
}: {
  tile: Tile;
  onFinish: (text: string | null, byKey: boolean) => void;
}) {
  const [text, setText] = useState(tile.editValue);
  const isFinished = useRef(false);
  function finish(result: string | null, byKey: boolean) {
    if (!isFinished.current) onFinish(result, byKey);
    isFinished.current = true;
  }
  const control = {
    "aria-label": tile.label,
    autoFocus: true,
    value: text,
    className: controlClass("sm"),
    onChange: (event: { target: { value: string } }) => setText(event.target.value),
    onBlur: () => finish(text, false),
    onKeyDown(event: KeyboardEvent) {
      const isEnter = event.key === "Enter" && !event.shiftKey;
      if (!isEnter && event.key !== "Escape") return;
      event.preventDefault();
      finish(isEnter ? text : null, true);
    },
  };
  if (tile.multiline)
    return <textarea {...control} rows={3} className={cn(controlClass("sm"), "h-auto py-1")} />;
  if (!tile.options) return <input {...control} />;
  return (
    <select {...control}>
      {!tile.options.some(({ value }) => value === tile.editValue) && (
        <option value={tile.editValue}>{NO_VALUE}</option>
      )}
      {tile.options.map(({ value, label }) => (
        <option key={value} value={value}>
          {label}
        </option>
      ))}
    </select>
  );
}
