import type { StuckResolution } from "@quorvex/contracts/api/payroll";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { ConfirmDialog } from "@quorvex/ui/ConfirmDialog";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";

type Action = StuckResolution["action"];
type Props = { label: string; onResolve: (action: Action) => unknown; onClose: () => void };

export function StuckDialog({ label, onResolve, onClose }: Props) {
  const t = useT(texts);
  const [action, setAction] = useState<Action>("resend");
  const [isConfirmed, setConfirmed] = useState(false);
  return (
    <ConfirmDialog
      title={t("banner.stuck.title")}
      message={label}
      confirmLabel={t("common.confirm")}
      confirmDisabled={action === "resend" && !isConfirmed}
      onConfirm={() => onResolve(action)}
      onClose={onClose}
    >
      <p>{t("banner.stuck.text")}</p>
      <RadioGroup
        label={t("banner.stuck.choice")}
        value={action}
        onChange={setAction}
        options={(["resend", "received", "abandon"] as const).map((value) => ({
          value,
          label: t(`banner.stuck.${value}`),
          description: t(`banner.stuck.${value}Hint`),
        }))}
      />
      {action === "resend" && (
        <Checkbox
          label={t("banner.stuck.notReceived")}
          checked={isConfirmed}
          onChange={setConfirmed}
        />
      )}
    </ConfirmDialog>
  );
}
