import type { StatutoryLeaveType } from "@quorvex/contracts/employee";
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { Info } from "lucide-react";
import { useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

export type StatutoryKind = StatutoryLeaveType | "ssp";

export function StatutoryPayInfoDialog({
  modalType,
  onClose,
}: {
  modalType: StatutoryKind;
  onClose: () => void;
}) {
  const t = useT(texts);
  return (
    <Dialog
      icon={Info}
      title={t(`names.${modalType}`)}
      onClose={onClose}
      footer={<DialogCancel>{t("common.close")}</DialogCancel>}
    >
      <ul className="flex list-disc flex-col gap-2 pl-5">
        {t(`info.${modalType}`).map((line) => (
          <li key={line}>{line}</li>
        ))}
      </ul>
    </Dialog>
  );
}

/** For the left end of a dialog's footer. */
export function StatutoryInfoButton({ kind }: { kind: StatutoryKind }) {
  const t = useT(texts);
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button variant="ghost" icon={Info} className="mr-auto" onClick={() => setOpen(true)}>
        {t("howItWorks")}
      </Button>
      {isOpen && <StatutoryPayInfoDialog modalType={kind} onClose={() => setOpen(false)} />}
    </>
  );
}
