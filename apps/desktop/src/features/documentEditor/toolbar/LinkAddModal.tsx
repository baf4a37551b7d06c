/*
 * Asks for the address of a link on the selected text. Submitting hands the address to
 * `onAddLink`, and closing is left to the parent. Without selected text the dialog still opens,
 * but it can't be submitted and shows a hint.
 */
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { TextInput } from "@quorvex/ui/TextInput";
import { useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";

interface Props {
  selectedText: string;
  initialUrl: string;
  onAddLink: (address: string) => void;
  onClose: () => void;
}

export function LinkAddModal({ selectedText, initialUrl, onAddLink, onClose }: Props) {
  const t = useT(texts);
  // `initialUrl` is read only on mount, so another link needs a newly mounted dialog.
  const [address, setAddress] = useState(initialUrl);
  // An address of spaces only counts as empty. The check guards `onSubmit` as well as the button.
  // Trimming is for the check alone: `onAddLink` gets the address as typed.
  const canAdd = Boolean(selectedText && address.trim());
  return (
    <Dialog
      title={t("documentEditor.link.title")}
      size="sm"
      onClose={onClose}
      isChanged="never"
      onSubmit={() => canAdd && onAddLink(address)}
      footer={
        <>
          <DialogCancel>{t("documentEditor.link.cancel")}</DialogCancel>
          <Button type="submit" variant="primary" disabled={!canAdd}>
            {t("documentEditor.link.add")}
          </Button>
        </>
      }
    >
      <p className="line-clamp-3 text-sm">
        <span className="text-muted">{t("documentEditor.link.selectedText")}</span>{" "}
        {selectedText || <i>{t("documentEditor.link.noSelection")}</i>}
      </p>
      <TextInput
        label={t("documentEditor.link.address")}
        hint={selectedText ? undefined : t("documentEditor.link.selectTextFirst")}
        placeholder="https://www.example.com"
        inputMode="url"
        value={address}
        onChange={setAddress}
      />
    </Dialog>
  );
}
