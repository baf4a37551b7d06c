/*
 * Provides the two forms of an entry in the folder grid: a card that opens a folder, can take
 * dropped files and may have a menu, and a name field that takes its place during an edit. Both
 * are list items of the same height, so swapping them doesn't shift the grid. Neither sends a
 * request; clicks, drops and names go up through callbacks, and `FolderNavigator` decides which
 * form is shown.
 */
import type { FolderLevel } from "@quorvex/contracts/api/files";
import { IconButton } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { Form } from "@quorvex/ui/Form";
import { Menu, MenuItem } from "@quorvex/ui/Menu";
import { TextInput } from "@quorvex/ui/TextInput";
import { Check, Folder, Pencil, Trash2, X } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { useFileDropTarget } from "./fileDrag.ts";
import { folderTint } from "./folderColors.ts";
import { texts } from "./texts.ts";

/**
 * `[number]` takes the element type of the level's folder array, so the card's fields follow the
 * API contract.
 */
export type ListedFolder = FolderLevel["folders"][number];

type Props = {
  folder: ListedFolder;
  onOpen: () => void;
  /**
   * Left out for a folder that should take no files. It is handed to `useFileDropTarget` as it is,
   * undefined included.
   */
  onDropFile?: (fileId: string) => unknown;
  /** Without these the card has no menu. */
  actions?: { rename: () => void; delete: () => void };
};

export function FolderCard({ folder, onOpen, onDropFile, actions }: Props) {
  const t = useT(texts);
  // A count of zero is not drawn: 2 subfolders and 0 files show only the small icon with 2, while
  // 0 and 5 show only "· 5".
  const { name, subfolderCount, fileCount } = folder;
  // The handlers sit on the whole list item, so a file can also be dropped on the part that holds
  // the menu.
  const drop = useFileDropTarget(onDropFile);
  return (
    <li
      {...drop.handlers}
      className={cn(
        "flex h-11 items-center rounded-lg border pr-1.5 hover:bg-hover",
        drop.isOver && "border-accent bg-accent-soft",
      )}
    >
      <button
        type="button"
        title={t("folderNav.openFolder", { name })}
        onClick={onOpen}
        className="flex h-full min-w-0 flex-1 items-center gap-2 rounded-lg px-3 text-left"
      >
        <Folder className={cn("fill-current/20", folderTint(folder.color))} />
        <span className="truncate text-sm font-medium">{name}</span>
        <span className="ml-auto flex shrink-0 items-center gap-1 text-xs text-muted tabular-nums">
          {subfolderCount > 0 && (
            <>
              <Folder className="size-3" />
              {subfolderCount}
            </>
          )}
          {fileCount > 0 && <span>· {fileCount}</span>}
        </span>
      </button>
      {actions && (
        <Menu label={t("folderNav.actionsOf", { name })}>
          <MenuItem icon={Pencil} onClick={actions.rename}>
            {t("folderNav.rename")}
          </MenuItem>
          <MenuItem icon={Trash2} danger onClick={actions.delete}>
            {t("folderNav.delete")}
          </MenuItem>
        </Menu>
      )}
    </li>
  );
}

type NameProps = {
  initial?: string;
  /**
   * The name may be an empty string once outer blanks are cut off. The field submits it all the
   * same, and the caller decides what that means.
   */
  onSave: (trimmedName: string) => unknown;
  onCancel: () => void;
};

/** Takes a card's place while a folder is created or renamed. */
export function FolderNameField({ initial = "", onSave, onCancel }: NameProps) {
  const t = useT(texts);
  // `initial` counts only when the field is mounted; a later change to it would not replace what
  // the user has typed.
  const [name, setName] = useState(initial);
  const input = useRef<HTMLInputElement>(null);
  // Runs once per mount, so the text is selected when the field appears, ready to be typed over,
  // and not again after each key press.
  useEffect(() => {
    // A frame later, because a closing menu first gives the focus back to its button.
    const frame = requestAnimationFrame(() => input.current?.select());
    // Drops the waiting frame if the field is removed first, for example by a quick cancel.
    return () => cancelAnimationFrame(frame);
  }, []);
  return (
    <li className="flex h-11 items-center rounded-lg border px-1.5">
      <Form isChanged="never" onSubmit={() => onSave(name.trim())} className="flex-1">
        <div className="flex items-center gap-1">
          <TextInput
            ref={input}
            label={t("folderNav.name")}
            hideLabel
            size="sm"
            className="min-w-0 flex-1"
            placeholder={t("folderNav.name")}
            value={name}
            onChange={setName}
            onKeyDown={(event) => {
              if (event.key !== "Escape") return;
              // Escape must not also close a surrounding dialog.
              event.stopPropagation();
              onCancel();
            }}
          />
          <IconButton
            type="submit"
            icon={Check}
            size="sm"
            variant="ghost"
            label={t("common.save")}
          />
          <IconButton
            icon={X}
            size="sm"
            variant="ghost"
            label={t("common.cancel")}
            onClick={onCancel}
          />
        </div>
      </Form>
    </li>
  );
}
