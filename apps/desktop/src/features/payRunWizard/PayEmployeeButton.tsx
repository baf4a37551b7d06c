import { Button } from "@quorvex/ui/Button";
import { Plus } from "lucide-react";
import { useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { QuickPayrollModal } from "./QuickPayrollModal.tsx";
import { texts } from "./texts.ts";

interface Props {
  companyId: string;
  employeeId: string;
  /** The window has closed. A run may have been made, even if it wasn't sent. */
  onClosed: () => void;
}

/** Opens the quick pay run on one employee's payment. */
export function PayEmployeeButton({ companyId, employeeId, onClosed }: Props) {
  const t = useT(texts);
  const [isOpen, setOpen] = useState(false);

  function close() {
    setOpen(false);
    onClosed();
  }

  return (
    <>
      <Button variant="primary" icon={Plus} onClick={() => setOpen(true)}>
        {t("createPayrollModal.title")}
      </Button>
      {isOpen && (
        <QuickPayrollModal
          companyId={companyId}
          preselectedEmployeeId={employeeId}
          initialStep={2}
          onClose={close}
        />
      )}
    </>
  );
}
