import { cn } from "@quorvex/ui/cn.ts";
import { useRef, useState } from "react";
import { type InPlaceKind, InPlaceEditor } from "../../../shared/components/InPlaceEditor.tsx";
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
  kind?: InPlaceKind;
}

type Props = {
  tile: Tile;
  /** See `InPlaceEditor`. */
  dependsOn: string | undefined;
  copier: Copier;
  /** Without it the tile is read only. */
  onSave?: (text: string) => Promise<unknown>;
};

export function FieldTile({ tile, dependsOn, copier, onSave }: Props) {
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

  function close(byKey: boolean) {
    setEditing(false);
    if (byKey) requestAnimationFrame(() => button.current?.focus());
  }

  return (
    <div className="min-w-0">
      <dt className="text-xs text-muted">{label}</dt>
      <dd className="flex min-h-8 items-center">
        {isEditing && onSave && (
          <InPlaceEditor
            label={label}
            kind={tile.kind}
            value={tile.editValue}
            dependsOn={dependsOn}
            onSave={onSave}
            onClose={close}
          />
        )}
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
