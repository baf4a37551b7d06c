/*
 * Shows one folder in the side panel, with a menu to rename, recolour or delete it. Renaming swaps
 * the row for a text field, which hands the trimmed name to `rename`. Name and colour are saved
 * here through one `update` action, while opening, dropping and deleting are passed to the parent.
 * The menu and the dropping of files are given only to those who may change the folder.
 */
import {
  type FileFolder,
  type FolderColor,
  FILE_LIMITS,
  VALID_COLORS,
} from "@quorvex/contracts/file";
import { cn } from "@quorvex/ui/cn.ts";
import { Menu, MenuGroup, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import { TextInput } from "@quorvex/ui/TextInput";
import { Folder, FolderOpen, Pencil, Trash2 } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { updateFileFolder } from "../../shared/state/slices/fileFolders.ts";
import { folderTint, knownColor } from "../companyFiles/folderColors.ts";
import { useMayChange } from "../companyFiles/ownership.ts";
import { SidebarRow } from "./SidebarRow.tsx";
import { texts } from "./texts.ts";

type Props = {
  folder: FileFolder;
  isActive: boolean;
  onOpen: () => void;
  onDropFile: (fileId: string) => unknown;
  onDelete: () => void;
};

export function FolderRow({ folder, isActive, onOpen, onDropFile, onDelete }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const mayChange = useMayChange();
  const [isRenaming, setRenaming] = useState(false);
  // Takes either a name or a colour, so a request carries just the field that changed beside the
  // id.
  const update = useAction((changes: { name: string } | { color: FolderColor }) =>
    dispatch(updateFileFolder({ id: folder._id, ...changes })).unwrap(),
  );
  // The field closes first, whatever was typed. An empty or unchanged name sends nothing: "Letters
  // " arrives here as "Letters", and a folder already called that is left alone.
  function rename(name: string) {
    setRenaming(false);
    if (name !== "" && name !== folder.name) update.run({ name });
  }

  // Stands below the component's hooks, because React needs the same hooks in each render. While
  // the field is shown there is no row, so neither its menu nor its drop target exists.
  if (isRenaming)
    return (
      <RenameInput initial={folder.name} onSave={rename} onCancel={() => setRenaming(false)} />
    );

  const Icon = isActive ? FolderOpen : Folder;
  // Built for each folder, but handed to the row only if `mayChange` allows it; otherwise the row
  // gets `false`, which React renders as nothing.
  const menu = (
    <Menu label={t("filesModule.folders.actionsOf", { name: folder.name })}>
      <MenuItem icon={Pencil} onClick={() => setRenaming(true)}>
        {t("filesModule.folders.menu.rename")}
      </MenuItem>
      <MenuGroup label={t("filesModule.folders.menu.color")}>
        {VALID_COLORS.map((color) => (
          <MenuItem
            key={color}
            checked={color === knownColor(folder.color)}
            onClick={() => update.run({ color })}
          >
            <span
              className={cn(
                "mr-2.5 ml-0.5 inline-block size-3 rounded-full bg-current align-[-1px]",
                folderTint(color),
              )}
            />
            {t(`filesModule.folders.colors.${color}`)}
          </MenuItem>
        ))}
      </MenuGroup>
      <MenuSeparator />
      <MenuItem danger icon={Trash2} onClick={onDelete}>
        {t("common.delete")}
      </MenuItem>
    </Menu>
  );
  return (
    <SidebarRow
      name={folder.name}
      icon={<Icon className={cn("fill-current/20", folderTint(folder.color))} />}
      count={folder.fileCount}
      isActive={isActive}
      onClick={onOpen}
      onDropFile={mayChange(folder) ? onDropFile : undefined}
      menu={mayChange(folder) && menu}
    />
  );
}

/**
 * `onSave` may receive an empty string: the field only trims, and its parent decides whether the
 * name is worth saving.
 */
type RenameProps = { initial: string; onSave: (trimmedName: string) => void; onCancel: () => void };

/** Enter and leaving the field save; Escape cancels. */
function RenameInput({ initial, onSave, onCancel }: RenameProps) {
  const t = useT(texts);
  const [name, setName] = useState(initial);
  const input = useRef<HTMLInputElement>(null);
  // Selects the old name once, on mounting, so that the first key typed replaces it.
  useEffect(() => input.current?.select(), []);
  return (
    <TextInput
      ref={input}
      hideLabel
      label={t("filesModule.folders.namePlaceholder")}
      maxLength={FILE_LIMITS.folderName}
      value={name}
      onChange={setName}
      onBlur={() => onSave(name.trim())}
      onKeyDown={({ key }) => {
        if (key === "Enter") onSave(name.trim());
        if (key === "Escape") onCancel();
      }}
    />
  );
}
