/*
 * Draws a library folder as a clickable card with its name, its sharer and small count chips. The
 * coloured symbol is a component of its own because the page header shows it for the open folder
 * too.
 */
import type { LibraryFolderView } from "@quorvex/contracts/api/documents";
import { cn } from "@quorvex/ui/cn.ts";
import { Folder } from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import { folderTint } from "../companyFiles/folderColors.ts";
import { texts } from "./texts.ts";

/** A library folder's symbol, in its colour. */
export function FolderBadge({ color }: { color: string }) {
  // bg-current and fill-current paint with the element's own text colour, at 15 and 30 percent, so
  // one text colour is enough to tint both the tile and the symbol.
  return (
    <span
      className={cn(
        "grid size-9 shrink-0 place-items-center rounded-lg bg-current/15",
        folderTint(color),
      )}
    >
      <Folder className="fill-current/30" />
    </span>
  );
}

/**
 * onOpen receives the whole folder, not its id, so the page has the name and colour for its header
 * at once.
 */
type Props = { folder: LibraryFolderView; onOpen: (folder: LibraryFolderView) => void };

export function FolderCard({ folder, onOpen }: Props) {
  const t = useT(texts);
  const { name, color, documentCount, sharedWithCount, sharedByName } = folder;
  // The member chip appears only for a shared folder: 4 documents and 0 members give one chip, 4
  // documents and 2 members give two. The texts serve as React keys below, so they must differ
  // from each other.
  const chips = [
    t("documentsModule.sharedLibrary.folderDocCount", { count: documentCount }),
    ...(sharedWithCount > 0
      ? [t("documentsModule.sharedLibrary.folderMemberCount", { count: sharedWithCount })]
      : []),
  ];
  // Each chip nests its text in a second span because the outer text colour feeds the tinted
  // background; text-ink on the inner one keeps the words in the normal colour.
  return (
    <button
      type="button"
      title={name}
      onClick={() => onOpen(folder)}
      className="flex items-center gap-3 rounded-xl border bg-surface p-3 text-left shadow-card hover:border-line-strong hover:bg-hover"
    >
      <FolderBadge color={color} />
      <span className="flex min-w-0 flex-col gap-1">
        <span className="truncate text-sm font-semibold">{name}</span>
        {sharedByName && (
          <span className="truncate text-xs text-muted">
            {t("documentsModule.shareCard.sharedBy", { name: sharedByName })}
          </span>
        )}
        <span className="flex flex-wrap gap-1">
          {chips.map((chip) => (
            <span
              key={chip}
              className={cn("rounded-full bg-current/15 px-2 text-xs", folderTint(color))}
            >
              <span className="text-ink">{chip}</span>
            </span>
          ))}
        </span>
      </span>
    </button>
  );
}
