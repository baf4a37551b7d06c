import { type FolderColor, FILE_LIMITS, VALID_COLORS } from "@quorvex/contracts/file";
import { Button } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { TextInput } from "@quorvex/ui/TextInput";
import { Folder, FolderPlus } from "lucide-react";
import { useId, useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { folderTint, knownColor } from "../companyFiles/folderColors.ts";
import { texts } from "./texts.ts";

type Props = {
  /** A folder to edit, in place of making one. */
  folder?: { name: string; color: string };
  /** Rejects with the refusal, which the dialog shows. The dialog closes after a success. */
  onSubmit: (name: string, color: FolderColor) => Promise<unknown>;
  onClose: () => void;
};

export function CreateFolderDialog({ folder, onSubmit, onClose }: Props) {
  const t = useT(texts);
  const group = useId();
  const [typed, setTyped] = useState(folder?.name ?? "");
  const [color, setColor] = useState(knownColor(folder?.color));
  const name = typed.trim();
  const create = useAction(() => onSubmit(name, color).then(onClose), { onError: "inline" });
  return (
    <Dialog
      size="sm"
      icon={folder ? Folder : FolderPlus}
      title={t(folder ? "filesModule.folders.edit" : "filesModule.folders.new")}
      onClose={onClose}
      isChanged="never"
      onSubmit={() => name !== "" && create.attempt()}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant="primary" disabled={name === ""}>
            {t(folder ? "common.save" : "filesModule.folders.create")}
          </Button>
        </>
      }
    >
      <TextInput
        label={t("filesModule.folders.namePlaceholder")}
        placeholder={t("filesModule.folders.namePlaceholder")}
        maxLength={FILE_LIMITS.folderName}
        error={serverErrorText(create.error, t)}
        value={typed}
        onChange={setTyped}
      />
      <fieldset>
        <legend className="mb-2 text-sm font-medium">{t("filesModule.folders.menu.color")}</legend>
        <div className="flex gap-3 px-1">
          {VALID_COLORS.map((value) => (
            <input
              key={value}
              type="radio"
              name={group}
              aria-label={t(`filesModule.folders.colors.${value}`)}
              checked={value === color}
              onChange={() => setColor(value)}
              className={cn(
                "size-6 cursor-pointer appearance-none rounded-full bg-current ring-current ring-offset-2 ring-offset-raised outline-offset-4 checked:ring-2",
                folderTint(value),
              )}
            />
          ))}
        </div>
      </fieldset>
    </Dialog>
  );
}
