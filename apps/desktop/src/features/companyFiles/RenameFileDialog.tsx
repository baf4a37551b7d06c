/*
 * Renames a stored file without letting its extension change. splitFileName cuts the current name
 * in two: the first part goes into the text field, the extension stands beside it as a fixed
 * suffix. On each render the typed text is joined to the extension again, and that joined name is
 * both previewed and sent by renameFile. After a success the caller is told the new name and the
 * dialog closes; after a failure it stays open with the error at the field.
 */
import type { StoredFile } from "@quorvex/contracts/file";
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { TextInput } from "@quorvex/ui/TextInput";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { renameFile } from "../../shared/state/slices/files.ts";
import { splitFileName } from "./fileName.ts";
import { texts } from "./texts.ts";

type Props = { file: StoredFile; onRenamed?: (originalName: string) => void; onClose: () => void };

export function RenameFileDialog({ file, onRenamed, onClose }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const { base, extension } = splitFileName(file.originalName);
  const [typed, setTyped] = useState(base);
  // Only the joined name is trimmed, the field keeps what was typed: " Terms " for "scan.txt"
  // gives "Terms.txt".
  const newName = `${typed.trim()}${extension}`;
  // Without the first check an empty field would save "scan.txt" as ".txt". The second stops a
  // save that changes nothing.
  const canSave = typed.trim() !== "" && newName !== file.originalName;
  const rename = useAction(
    async () => {
      // unwrap throws when the rename was rejected, so the two calls after it run only on success.
      const renamed = await dispatch(renameFile({ id: file._id, originalName: newName })).unwrap();
      onRenamed?.(renamed.originalName);
      onClose();
    },
    { onError: "inline" },
  );
  return (
    <Dialog
      size="sm"
      title={t("filesModule.rename.title")}
      description={
        <span className="wrap-anywhere">
          {t("filesModule.rename.current")}: {file.originalName}
        </span>
      }
      onClose={onClose}
      isChanged="never"
      onSubmit={() => canSave && rename.attempt()}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant="primary" disabled={!canSave}>
            {t("filesModule.rename.save")}
          </Button>
        </>
      }
    >
      <TextInput
        label={t("filesModule.rename.label")}
        placeholder={t("filesModule.rename.placeholder")}
        hint={
          extension
            ? t("filesModule.rename.hintWithExt", { extension })
            : t("filesModule.rename.hint")
        }
        suffix={
          extension && (
            <span className="pr-2" title={t("filesModule.rename.extensionLocked")}>
              {extension}
            </span>
          )
        }
        error={serverErrorText(rename.error, t)}
        value={typed}
        onChange={setTyped}
      />
      {canSave && <p className="text-sm wrap-anywhere text-muted">→ {newName}</p>}
    </Dialog>
  );
}
