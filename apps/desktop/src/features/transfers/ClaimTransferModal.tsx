import { claimRefs } from "@quorvex/rules/transfers/references";
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { CircleCheck, Download } from "lucide-react";
import { useState } from "react";
import { companyTransfersAPI } from "../../shared/api/services/office.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { AcceptFields, useAcceptance } from "./AcceptFields.tsx";
import { texts } from "./texts.ts";
import { announceChange } from "./transfers.ts";
import { useTransferAction } from "./useTransferAction.ts";

const METHODS = ["code", "refs"] as const;

export function ClaimTransferModal({
  onSent,
  onClose,
}: {
  onSent: () => void;
  onClose: () => void;
}) {
  const t = useT(texts);
  const acceptance = useAcceptance();
  const [sentRef, setSentRef] = useState<string>();
  const form = useForm(
    { method: "code" as (typeof METHODS)[number], code: "", paye: "", office: "" },
    ({ method, code, paye, office }) => ({
      code: method === "code" && !code.trim() && t("companyTransfer.claim.codeRequired"),
      paye: method === "refs" && !claimRefs(paye, office) && t("companyTransfer.claim.refsInvalid"),
    }),
  );
  const send = useTransferAction(async () => {
    const { method, code, paye, office } = form.values;
    const found =
      method === "code"
        ? { code: code.trim().toUpperCase() }
        : { employerPayeRef: paye.trim(), accountsOfficeRef: office.trim() };
    setSentRef(
      (await companyTransfersAPI.claim({ method, ...found, ...acceptance.body })).data.ref,
    );
    onSent();
    announceChange();
  });

  if (sentRef)
    return (
      <Dialog
        size="sm"
        icon={CircleCheck}
        tone="success"
        title={t("companyTransfer.claim.sent", { ref: sentRef })}
        description={t("companyTransfer.claim.sentText")}
        onClose={onClose}
      />
    );
  return (
    <Dialog
      icon={Download}
      title={t("companyTransfer.claim.title")}
      onClose={onClose}
      isChanged={form.isChanged || acceptance.isChanged}
      onSubmit={form.submit(() => send.attempt())}
      footer={
        <>
          <DialogCancel />
          <Button
            type="submit"
            variant="primary"
            disabled={!acceptance.body.hmrcAuthorisedDeclared}
          >
            {t("common.send")}
          </Button>
        </>
      }
    >
      <RadioGroup
        label={t("companyTransfer.claim.method")}
        layout="cards"
        options={METHODS.map((value) => ({ value, label: t(`companyTransfer.claim.by.${value}`) }))}
        {...form.field("method")}
      />
      {form.values.method === "code" ? (
        <TextInput label={t("companyTransfer.claim.code")} {...form.field("code")} />
      ) : (
        <>
          <TextInput
            label={t("companyTransfer.claim.paye")}
            placeholder="123/AB456"
            {...form.field("paye")}
          />
          <TextInput
            label={t("companyTransfer.claim.office")}
            placeholder="123PA00012345"
            {...form.field("office")}
          />
        </>
      )}
      <AcceptFields {...acceptance} />
    </Dialog>
  );
}
