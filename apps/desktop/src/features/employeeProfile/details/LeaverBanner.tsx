import { ukToday } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { useNavigate } from "react-router";
import { payrollAPI } from "../../../shared/api/services/payroll.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useOpenDirectorYears } from "../../../shared/hooks/useOpenDirectorYears.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { ProfileEmployee } from "../profile.ts";
import { mayBeUnsettled, reportAdvice } from "./leaverAdvice.ts";

/** Offers the FPS that reports only the leaving date, and afterwards leads to where it is sent. */
export function LeaverBanner({
  employee,
  onReported,
}: {
  employee: ProfileEmployee;
  onReported: () => void;
}) {
  const t = useT(texts);
  const navigate = useNavigate();
  const [isMade, setMade] = useState(false);
  const today = ukToday();
  const isAsked = mayBeUnsettled(employee, today);
  const open = useOpenDirectorYears(employee.companyId, taxYearOf(today).startYear, isAsked).find(
    ({ id }) => id === employee._id,
  );
  const make = useAction(
    async () => {
      await payrollAPI.createLeaverFps(employee.companyId, employee._id);
      toast.success(t("employees.leaver.reportSuccess"));
      setMade(true);
      onReported();
    },
    { fallback: t("employees.leaver.reportError") },
  );

  if (isMade) {
    const openPayroll = () => navigate(`/payroll/${employee.companyId}`);
    return (
      <Banner
        tone="warning"
        title={t("employees.leaver.notSent")}
        actions={
          <Button size="sm" onClick={openPayroll}>
            {t("employees.leaver.openPayroll")}
          </Button>
        }
      >
        {t("employees.leaver.notSentText")}
      </Banner>
    );
  }
  if (!employee.leaverFpsAvailable) {
    const date = formatDate(taxYearOf(today).end);
    return open ? (
      <Banner tone="warning" title={t("employees.leaver.directorOpen")}>
        {t("employees.leaver.directorOpenText", { date })}
      </Banner>
    ) : null;
  }
  return (
    <Banner
      tone="warning"
      title={t("employees.leaver.notReported", {
        date: formatDate(employee.leavingDetails?.dateOfLeaving),
      })}
      actions={
        <Button size="sm" onClick={() => make.attempt()}>
          {t("employees.leaver.report")}
        </Button>
      }
    >
      {reportAdvice(open, today, t)}
    </Banner>
  );
}
