import { IconButton } from "@quorvex/ui/Button";
import { TextInput } from "@quorvex/ui/TextInput";
import { cn } from "@quorvex/ui/cn.ts";
import { useState, useRef, useEffect } from "react";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import { Copy, Pencil } from "lucide-react";

export interface FieldView {
  label: string;
  /** What is copied and edited. */
  value?: string | number | null;
  /** Shown in place of the value. */
  display?: string;
  /** Makes the field editable. */
  onSave?: (text: string) => void;
}

const COPIED_NOTICE_MS = 1500;
const ON_HOVER = "opacity-0 group-hover:opacity-100 focus-visible:opacity-100";

function FieldEditor({
  label,
  initial,
  onDone,
}: {
  label: string;
  initial: string;
  onDone: (text: string | null) => void;
}) {
  const [text, setText] = useState(initial);
  const input = useRef<HTMLInputElement>(null);
  useEffect(() => input.current?.select(), []);
  return (
    <TextInput
      ref={input}
      hideLabel
      size="sm"
      className="grow"
      label={label}
      value={text}
      onChange={setText}
      onBlur={() => onDone(text)}
      onKeyDown={(event) => {
        if (event.key !== "Enter" && event.key !== "Escape") return;
        // The focus moves to the value's button, which must not receive this key.
        event.preventDefault();
        onDone(event.key === "Enter" ? text : null);
      }}
    />
  );
}

export function ProfileField({ label, value, display, onSave }: FieldView) {
  const t = useT(texts);
  const text = String(value ?? "");
  const shown = display || text || NO_VALUE;
  const [isEditing, setEditing] = useState(false);
  const [isCopied, setCopied] = useState(false);
  const editButton = useRef<HTMLButtonElement>(null);
  // Enter and Escape remove the input, and the browser then sends its blur as well.
  const isOpen = useRef(false);

  const copy = useAction(async () => {
    await navigator.clipboard.writeText(text);
    setCopied(true);
    setTimeout(() => setCopied(false), COPIED_NOTICE_MS);
  });

  function startEditing() {
    isOpen.current = true;
    setEditing(true);
  }

  function finish(typed: string | null) {
    if (!isOpen.current) return;
    isOpen.current = false;
    setEditing(false);
    if (typed !== null) onSave?.(typed);
    requestAnimationFrame(
      () => document.activeElement === document.body && editButton.current?.focus(),
    );
  }

  return (
    <div className="group grid min-h-9 grid-cols-[2fr_3fr] items-center gap-3 py-1">
      <dt className="text-sm text-muted">{label}</dt>
      <dd className="flex min-w-0 items-center gap-1">
        {isEditing && <FieldEditor label={label} initial={text} onDone={finish} />}
        {!isEditing && onSave && (
          <button
            ref={editButton}
            type="button"
            aria-label={`${t("common.edit")} ${label}: ${shown}`}
            className="-mx-1.5 flex min-w-0 items-center gap-2 rounded-md px-1.5 py-0.5 text-left wrap-anywhere hover:bg-hover"
            onClick={startEditing}
          >
            {shown}
            <Pencil className="size-3 shrink-0 text-subtle" />
          </button>
        )}
        {!onSave && <span className="wrap-anywhere whitespace-pre-line">{shown}</span>}
        {isCopied && <output className="ml-2 text-xs text-success">{t("common.copied")}</output>}
        {text && !isEditing && (
          <IconButton
            variant="ghost"
            size="sm"
            icon={Copy}
            label={`${t("common.copy")} ${label}`}
            className={cn("ml-auto", ON_HOVER)}
            onClick={copy.run}
          />
        )}
      </dd>
    </div>
  );
}
