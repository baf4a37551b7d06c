/*
 * Puts the backup file reader into an extra large dialog with a translated title and introduction;
 * the reader keeps its own state and needs no props.
 */
import { Dialog } from "@quorvex/ui/Dialog";
import { useT } from "../../shared/i18n/language.tsx";
import { PBUFileProcessor } from "./PBUFileProcessor.tsx";
import { texts } from "./texts.ts";

export function BackupFileDialog({ onClose }: { onClose: () => void }) {
  const t = useT(texts);
  return (
    <Dialog
      size="xl"
      title={t("employees.pbuProcessorTitle")}
      description={t("backup.intro")}
      onClose={onClose}
    >
      <PBUFileProcessor />
    </Dialog>
  );
}
