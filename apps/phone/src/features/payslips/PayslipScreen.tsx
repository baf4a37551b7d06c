/*
 * Shows employees their own payslip, once as sections and once as the whole PDF. Both screens take
 * the id from the route through `useOwnPayslip`, so they name the same document, and the first
 * leads to the second by `fullPath`.
 */
import type { PayslipDetail } from "@quorvex/contracts/api/mobile/payslips";
import { ukToday } from "@quorvex/rules/calendar/days";
import { router } from "expo-router";
import { getPayslip } from "../../api/employee";
import { Button } from "../../components/Button";
import { useEmployment } from "../../hooks/useActiveLink";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { hasRequestsClosed } from "../../lib/activeLink";
import { useParam } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { EmploymentPending } from "../employeeHome/EmploymentPending";
import { PdfViewer } from "../pdfViewer/PdfViewer";
import { PayslipPage } from "./PayslipPage";

function useOwnPayslip() {
  const pubId = useParam("pubId");
  return { pubId, docRef: pubId ? ({ kind: "payslip", pubId } as const) : null };
}

function QueryButton({ payslip: { pubId, openQueryId } }: { payslip: PayslipDetail }) {
  const t = useT();
  // A question that is already open is reached by its id, so no second one is started from here.
  // Otherwise the path carries the kind and the payslip of a new request.
  const target = openQueryId ?? `new?kind=payslip_query&publicationId=${pubId}`;
  return (
    <Button
      icon="chat"
      label={t(openQueryId ? "payslips.viewQuery" : "payslips.askAbout")}
      onPress={() => router.push(`${PATHS.requests}/${target}`)}
    />
  );
}

export function PayslipScreen() {
  const active = useEmployment();
  const { linkId } = active;
  const { pubId, docRef } = useOwnPayslip();
  // The key names both the link and the payslip, so answers for two employments are not mixed up.
  const query = useLinkQuery(linkId, `emp:${linkId}:payslip:${pubId}`, (id) =>
    getPayslip(id, pubId),
  );
  // An open question stays viewable after the link has closed for new requests. This can be true
  // before the payslip has arrived, which is why `bottomAction` tests `query.data` as well.
  const mayAsk = query.data?.openQueryId || !hasRequestsClosed(active.link, ukToday());
  return (
    <PayslipPage
      active={active}
      query={query}
      docRef={docRef}
      fullPath={`${PATHS.payslips}/${pubId}/full`}
      pending={<EmploymentPending error={query.error} onRetry={query.refetch} />}
      bottomAction={mayAsk && query.data && <QueryButton payslip={query.data} />}
    />
  );
}

export function FullPayslipScreen() {
  const t = useT();
  return (
    <PdfViewer
      title={t("payslips.fullPayslip")}
      active={useEmployment()}
      docRef={useOwnPayslip().docRef}
      captureKey="full-payslip"
    />
  );
}
