import { IconButton } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { useRef, useState } from "react";
import { type InPlaceKind, InPlaceEditor } from "../../../shared/components/InPlaceEditor.tsx";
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
  onSave?: ((text: string) => Promise<unknown>) | undefined;
  kind?: InPlaceKind | undefined;
}

const COPIED_NOTICE_MS = 1500;
const ON_HOVER = "opacity-0 group-hover:opacity-100 focus-visible:opacity-100";

export function ProfileField({ label, value, display, onSave, kind }: FieldView) {
  const t = useT(texts);
  const text = String(value ?? "");
  const shown = display || text || NO_VALUE;
  const [isEditing, setEditing] = useState(false);
  const [isCopied, setCopied] = useState(false);
  const editButton = useRef<HTMLButtonElement>(null);

  const copy = useAction(async () => {
    await navigator.clipboard.writeText(text);
    setCopied(true);
    setTimeout(() => setCopied(false), COPIED_NOTICE_MS);
  });

  function close(byKey: boolean) {
    setEditing(false);
    if (byKey) requestAnimationFrame(() => editButton.current?.focus());
  }

  return (
    <div className="group grid min-h-9 grid-cols-[2fr_3fr] items-center gap-3 py-1">
      <dt className="text-sm text-muted">{label}</dt>
      <dd className="flex min-w-0 items-center gap-1">
        {isEditing && onSave && (
          <InPlaceEditor label={label} kind={kind} value={text} onSave={onSave} onClose={close} />
        )}
        {!isEditing && onSave && (
          <button
            ref={editButton}
            type="button"
            aria-label={`${t("common.edit")} ${label}: ${shown}`}
            className="-mx-1.5 flex min-w-0 items-center gap-2 rounded-md px-1.5 py-0.5 text-left wrap-anywhere hover:bg-hover"
            onClick={() => setEditing(true)}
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
