import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts as companyTexts } from "../../companies/texts.ts";
import { CompanyReferencesModal } from "../../companies/wizard/CompanyWizards.tsx";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { texts } from "../texts.ts";

export function MissingReferences({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  const companyT = useT(companyTexts);
  const [isOpen, setOpen] = useState(false);
  const names = run.missingReferences.map(
    (field) => companyT.find(`importWizard.companyFields.${field}`) ?? field,
  );
  return (
    <>
      {names.length > 0 && (
        <Banner
          tone="warning"
          title={t("missingReferences.title")}
          actions={
            <Button size="sm" onClick={() => setOpen(true)}>
              {companyT("editCompanyModal.title")}
            </Button>
          }
        >
          {t("missingReferences.text", { names: names.join(", ") })}
        </Banner>
      )}
      {isOpen && (
        <CompanyReferencesModal
          companyId={run.companyId}
          onSaved={() => void run.refresh()}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}
