import type {
  PendingContribution,
  ProviderPayment,
} from "@quorvex/contracts/api/pensionContributions";
import { ukToday } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import { toast } from "@quorvex/ui/toast.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import {
  batchPayment,
  fetchPendingPayments,
  fetchPensionDashboard,
  markPensionAsPaid,
} from "../../shared/state/slices/pensionContributions.ts";
import { unpaidOf } from "./contributionRows.ts";
import { texts } from "./texts.ts";

export function useContributions(companyId: string, taxYear: number) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const { dashboard, pending, loading } = useAppSelector((state) => state.pensionContributions);
  const period = { year: taxYear, taxYear };
  const totals = useLoad(
    () => dispatch(fetchPensionDashboard({ companyId, ...period })).unwrap(),
    [companyId, taxYear],
  );
  const list = useLoad(
    () => dispatch(fetchPendingPayments({ companyId, ...period })).unwrap(),
    [companyId, taxYear],
  );

  function reload() {
    totals.reload();
    list.reload();
  }

  const markPaid = useAction(async (row: PendingContribution) => {
    const paidAmount = unpaidOf(row);
    if (paidAmount <= 0) return;
    const paymentData = {
      paidAmount,
      paymentMethod: "bank_transfer",
      paymentDate: ukToday(),
    } as const;
    await dispatch(markPensionAsPaid({ contributionId: idText(row._id), paymentData })).unwrap();
    toast.success(t("pensionContributions.recorded", { count: 1 }));
    totals.reload();
  });

  const paySelected = useAction(async (contributionIds: string[], payment: ProviderPayment) => {
    // Without ids the server would pay everything that is outstanding.
    if (contributionIds.length === 0) return;
    const paymentData = { contributionIds, ...period, ...payment, paymentDate: ukToday() };
    const { data } = await dispatch(batchPayment({ companyId, paymentData })).unwrap();
    const missed = contributionIds.length - data.successful;
    if (data.successful > 0)
      toast.success(t("pensionContributions.recorded", { count: data.successful }));
    if (missed > 0)
      toast.error(t("pensionContributions.notRecorded", { count: missed }), { durationMs: 8000 });
    reload();
  });

  // The store still holds the previous year's data until this year's has come.
  return {
    totals: totals.data && dashboard?.totals,
    rows: list.data && pending,
    error: list.error ?? totals.error,
    isPaying: loading.action,
    reload,
    markPaid,
    paySelected,
  };
}
