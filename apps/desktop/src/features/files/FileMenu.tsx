import type { StoredFile } from "@quorvex/contracts/file";
import type { ClientVisibility } from "@quorvex/contracts/sharing";
import { Menu, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import { Spinner } from "@quorvex/ui/Spinner";
import { toast } from "@quorvex/ui/toast.ts";
import { Download, FolderInput, Pencil, Trash2 } from "lucide-react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { downloadFile } from "../../shared/downloadFile.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { setFileClientVisibility } from "../../shared/state/slices/files.ts";
import { useMayChange } from "../companyFiles/ownership.ts";
import { markOutcome, markRefusal } from "../sharing/phoneMarkOutcome.ts";
import { PhoneMarkItems } from "../sharing/PhoneMarks.tsx";
import { texts } from "./texts.ts";

export type FileDialog = "rename" | "move" | "delete";

type Props = { file: StoredFile; onOpen: (dialog: FileDialog) => void };

export function FileMenu({ file, onOpen }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const mayChange = useMayChange();
  const download = useAction(() => downloadFile(file));

  async function mark(change: Partial<ClientVisibility>) {
    try {
      await dispatch(setFileClientVisibility({ id: file._id, ...change })).unwrap();
      toast.success(t(`filesModule.clientShare.${markOutcome(change)}`));
    } catch (error) {
      const refusal = markRefusal(error);
      toast.error(refusal ? t(`filesModule.clientShare.${refusal}`) : serverErrorText(error, t));
    }
  }

  return (
    <div className="flex items-center justify-end gap-1">
      {download.pending && <Spinner />}
      <Menu label={t("filesModule.table.actionsOf", { name: file.originalName })}>
        <MenuItem icon={Download} onClick={download.run}>
          {t("common.download")}
        </MenuItem>
        <MenuItem icon={FolderInput} onClick={() => onOpen("move")}>
          {t("filesModule.table.move")}
        </MenuItem>
        {mayChange(file) && (
          <>
            <MenuItem icon={Pencil} onClick={() => onOpen("rename")}>
              {t("filesModule.table.rename")}
            </MenuItem>
            <MenuSeparator />
            <PhoneMarkItems marks={file.clientVisibility} onChange={mark} />
            <MenuSeparator />
            <MenuItem danger icon={Trash2} onClick={() => onOpen("delete")}>
              {t("common.delete")}
            </MenuItem>
          </>
        )}
      </Menu>
    </div>
  );
}
