import type { AgentByCode } from "@quorvex/contracts/api/companyTransfers";
import type { TransferFileEntry, TransferView } from "@quorvex/contracts/companyTransferViews";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { DataView } from "@quorvex/ui/DataView";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { Stepper } from "@quorvex/ui/Stepper";
import { TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { ArrowLeftRight } from "lucide-react";
import { useState } from "react";
import { companyTransfersAPI } from "../../shared/api/services/office.ts";
import { BackButton } from "../../shared/components/BackButton.tsx";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { OpenItems } from "./OpenItems.tsx";
import { texts } from "./texts.ts";
import { announceChange, blockersIn, transferError } from "./transfers.ts";
import { useTransferAction } from "./useTransferAction.ts";

interface Props {
  companyId: string;
  companyName: string;
  isTeamMember: boolean;
  onDone?: (transfer: TransferView) => void;
  onClose: () => void;
}

export function TransferWizardModal({
  companyId,
  companyName,
  isTeamMember,
  onDone,
  onClose,
}: Props) {
  const t = useT(texts);
  const {
    data: preflight,
    error,
    reload,
  } = useLoad(async () => (await companyTransfersAPI.preflight({ companyId })).data, [companyId]);
  const [step, setStep] = useState(0);
  const [code, setCode] = useState("");
  const [agent, setAgent] = useState<AgentByCode>();
  const [picked, setPicked] = useState<string[]>([]);
  const [clientInstruction, setInstruction] = useState(false);
  const [yearEndHandedOver, setHandedOver] = useState(false);
  const isChanged = useIsChanged([code, picked, clientInstruction, yearEndHandedOver]);
  const { blockers = [], warnings = [], files = [], documents = [] } = preflight ?? {};
  const copyable = [...files, ...documents];
  const hasYearEnd = blockers.some((item) => item.code === "YEAR_END_UNSENT");
  const standing = blockers.filter((item) => item.code !== "YEAR_END_UNSENT" || !yearEndHandedOver);
  const pickedOf = (entries: TransferFileEntry[]) =>
    entries.map(({ id }) => id).filter((id) => picked.includes(id));

  const lookUp = useAction(
    async () => {
      setAgent(
        (await companyTransfersAPI.lookupAgent({ code: code.trim().toUpperCase() })).data.agent,
      );
      setStep(1);
    },
    { onError: "inline" },
  );
  const send = useTransferAction(async () => {
    const { data } = await companyTransfersAPI.create({
      companyId,
      agentCode: agent?.agentCode ?? "",
      clientInstruction,
      yearEndHandedOver,
      copyFileIds: pickedOf(files),
      copyDocumentIds: pickedOf(documents),
    });
    toast.success(
      t(isTeamMember ? "companyTransfer.wizard.sentDraft" : "companyTransfer.wizard.sent"),
    );
    onDone?.(data.transfer);
    announceChange();
    onClose();
  });
  const refused = blockersIn(send.error);
  const canSend =
    (clientInstruction || isTeamMember || preflight?.hasDirector) && standing.length === 0;
  const canGoOn = preflight?.transferable && [code.trim() !== "", true, canSend][step];

  return (
    <Dialog
      icon={ArrowLeftRight}
      title={t("companyTransfer.wizard.title", { name: companyName })}
      step={step}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={() => [lookUp.attempt, () => setStep(2), send.attempt][step]?.()}
      toolbar={
        <Stepper
          label={t("companyTransfer.title")}
          steps={t("companyTransfer.wizard.steps")}
          current={step}
        />
      }
      footer={
        <>
          {step > 0 ? <BackButton onClick={() => setStep(step - 1)} /> : <DialogCancel />}
          <Button type="submit" variant="primary" disabled={!canGoOn}>
            {t(step < 2 ? "common.next" : "common.send")}
          </Button>
        </>
      }
    >
      <DataView data={preflight} error={transferError(error, t)} onRetry={reload}>
        {({ reason, links, hasDirector }) => (
          <>
            {reason && <Banner tone="warning">{t(`companyTransfer.reasons.${reason}`)}</Banner>}
            {step === 0 && !reason && (
              <TextInput
                label={t("companyTransfer.wizard.code")}
                hint={t("companyTransfer.wizard.codeHint")}
                placeholder="QV-XXXX-XXXX"
                value={code}
                onChange={setCode}
                error={transferError(lookUp.error, t)}
              />
            )}
            {step > 0 && (
              <DescriptionList
                items={[
                  {
                    label: t("companyTransfer.newAgent"),
                    value: agent?.officeName
                      ? `${agent.officeName} (${agent.agentCode})`
                      : agent?.agentCode,
                    strong: true,
                  },
                ]}
              />
            )}
            {step === 1 && (
              <>
                <p className="text-muted">{t("companyTransfer.wizard.moves", links)}</p>
                {copyable.length > 1 && (
                  <Checkbox
                    label={t("companyTransfer.wizard.copyAll", { count: copyable.length })}
                    checked={picked.length === copyable.length}
                    indeterminate={picked.length > 0 && picked.length < copyable.length}
                    onChange={(isOn) => setPicked(isOn ? copyable.map(({ id }) => id) : [])}
                  />
                )}
                {copyable.map(({ id, name, employeeName }) => (
                  <Checkbox
                    key={id}
                    label={t("companyTransfer.wizard.copy", { name })}
                    hint={employeeName}
                    checked={picked.includes(id)}
                    onChange={(isOn) =>
                      setPicked(isOn ? [...picked, id] : picked.filter((other) => other !== id))
                    }
                  />
                ))}
              </>
            )}
            {step !== 1 && (
              <OpenItems blockers={refused.length > 0 ? refused : standing} warnings={warnings} />
            )}
            {step === 2 && hasDirector && (
              <Banner tone="info">{t("companyTransfer.wizard.director")}</Banner>
            )}
            {step === 2 && <Banner tone="info">{t("companyTransfer.afterwards")}</Banner>}
            {step === 2 && hasYearEnd && (
              <Checkbox
                label={t("companyTransfer.wizard.yearEnd")}
                checked={yearEndHandedOver}
                onChange={setHandedOver}
              />
            )}
            {step === 2 && (
              <Checkbox
                label={t("companyTransfer.instruction")}
                checked={clientInstruction}
                onChange={setInstruction}
              />
            )}
          </>
        )}
      </DataView>
    </Dialog>
  );
}
