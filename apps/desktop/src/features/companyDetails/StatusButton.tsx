import type { CompanyStatusView } from "@quorvex/contracts/api/companies";
import { Button } from "@quorvex/ui/Button";
import { ConfirmDialog } from "@quorvex/ui/ConfirmDialog";
import { toast } from "@quorvex/ui/toast.ts";
import { Power } from "lucide-react";
import { useState } from "react";
import { companiesAPI } from "../../shared/api/services/companies.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { fetchCompanies } from "../../shared/state/slices/companies.ts";
import type { CompanyRecord } from "../companies/companyFields.ts";
import { texts } from "./texts.ts";

/** As `GET /companies/:companyId` returns it. */
export type OpenedCompany = CompanyRecord & { isArrivingAgain: boolean };

type Props = { company: OpenedCompany; onChanged: (status: CompanyStatusView) => void };

export function StatusButton({ company, onChanged }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const [isAsking, setAsking] = useState(false);
  const wanted = company.status === "active" ? "inactive" : "active";
  const label = t(`companyDetails.companyStatus.${wanted}`);
  const advice = wanted === "inactive" && company.isArrivingAgain ? "arriving" : wanted;
  const handleStatusChange = useAction(
    async () => {
      onChanged((await companiesAPI.setStatus(company._id, wanted)).data);
      toast.success(
        t(`companyDetails.companyStatus.${wanted === "active" ? "reactivated" : "deactivated"}`),
      );
      setAsking(false);
      void dispatch(fetchCompanies({ page: 1, limit: 10 }));
    },
    { fallback: t("companyDetails.companyStatus.error") },
  );
  return (
    <>
      <Button
        icon={Power}
        variant={wanted === "active" ? "primary" : "ghost"}
        onClick={() => setAsking(true)}
      >
        {label}
      </Button>
      {isAsking && (
        <ConfirmDialog
          danger={wanted === "inactive"}
          title={t(`companyDetails.companyStatus.title.${wanted}`, {
            name: company.companyName ?? "",
          })}
          message={t(`companyDetails.companyStatus.text.${advice}`)}
          confirmLabel={label}
          onConfirm={handleStatusChange.attempt}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  );
}
