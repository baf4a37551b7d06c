import { Banner } from "@quorvex/ui/Banner";
import { Card } from "@quorvex/ui/Card";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { ukToday } from "@quorvex/rules/calendar/days";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney, formatPence } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { useTaxRates } from "../../../shared/taxConfig/taxConfig.ts";
import { texts } from "../texts.ts";
import type { ProfileEmployee } from "../profile.ts";
import { STAT_KEYS, STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { ratesFromConfigs } from "@quorvex/rules/statutory/statutoryRates";
import { isRunning, leaveFigures } from "./statutoryState.ts";

export function StatutorySummary({ employee }: { employee: ProfileEmployee }) {
  const t = useT(texts);
  const rates = ratesFromConfigs(useTaxRates());
  const today = ukToday();
  const leaves = STAT_KEYS.filter((type) => isRunning(employee, type, today));

  return (
    <>
      {isRunning(employee, "ssp", today) && (
        <Banner tone="info" title={t("employeeProfile.configure.cards.ssp")}>
          {t("statutoryHmrc.offSick")}
        </Banner>
      )}
      {leaves.map((type) => {
        const { range, totalWeeks, paidWeeks, awePounds, weeklyPence } = leaveFigures(
          employee,
          type,
          rates,
        );
        const isPending = employee[STAT_TYPES[type].record]?.awePending;
        return (
          <Card key={type} title={t(`employeeProfile.configure.cards.${type}`)}>
            <DescriptionList
              columns={4}
              items={[
                {
                  label: t("statutoryHmrc.leave"),
                  value: `${formatDate(range?.start)} – ${formatDate(range?.end)}`,
                },
                { label: t("statutoryHmrc.weeksPaid"), value: `${paidWeeks} / ${totalWeeks}` },
                {
                  label: t("statutoryHmrc.aweResult"),
                  value: isPending ? t("statutoryHmrc.pending") : formatMoney(awePounds),
                },
                {
                  label: t(
                    STAT_TYPES[type].earningsWeeks > 0
                      ? "statutoryHmrc.laterWeeklyAmount"
                      : "statutoryHmrc.weeklyAmount",
                  ),
                  value: formatPence(weeklyPence),
                },
              ]}
            />
          </Card>
        );
      })}
    </>
  );
}
