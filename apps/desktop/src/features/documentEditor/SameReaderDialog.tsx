import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { BookUser } from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

interface Props {
  onSave: () => Promise<unknown>;
  /** Keeps the stored text for its reader, and saves this one as another document. */
  onNewLetter: () => void;
  onClose: () => void;
}

/** Somebody outside the office can open the document whose text is about to change. */
export function SameReaderDialog({ onSave, onNewLetter, onClose }: Props) {
  const t = useT(texts);
  return (
    <Dialog
      topmost
      icon={BookUser}
      tone="warning"
      title={t("documentEditor.reader.title")}
      description={t("documentEditor.reader.message")}
      onClose={onClose}
      footer={
        <>
          <DialogCancel />
          <Button onClick={onSave}>{t("documentEditor.reader.save")}</Button>
          <Button onClick={onNewLetter}>{t("documentEditor.reader.newLetter")}</Button>
        </>
      }
    />
  );
}
