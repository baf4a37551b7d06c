/*
 * Shows an employer one employee's payslip, as sections and as the whole PDF. `useStaffPayslip`
 * reads both ids from the route and makes the document reference and the addresses from them. The
 * first screen therefore has to pass `employeeId` on in `fullPath`: without it the second would
 * have a null `docRef` and load nothing.
 */
import {
  downloadEmployeePayslip,
  getEmployeePayslip,
  previewEmployeePayslip,
} from "../../api/employer";
import { LinkGate } from "../../components/LinkGate";
import { QueryError } from "../../components/QueryError";
import { Spinner } from "../../components/Spinner";
import { useEmployer } from "../../hooks/useActiveLink";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { useParam } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { PdfViewer } from "../pdfViewer/PdfViewer";
import { PayslipPage } from "./PayslipPage";

function useStaffPayslip() {
  const pubId = useParam("pubId");
  const employeeId = useParam("employeeId");
  return {
    pubId,
    employeeId,
    docRef: pubId && employeeId ? ({ kind: "payslip", pubId, employeeId } as const) : null,
    // The link id is an argument, so these functions can be made before the link is known.
    previewUrl: (linkId: string) => previewEmployeePayslip(linkId, employeeId, pubId),
    downloadUrl: (linkId: string) => downloadEmployeePayslip(linkId, employeeId, pubId),
  };
}

/** A payslip as the employer sees it: without the employee's own questions. */
export function StaffPayslipScreen() {
  const active = useEmployer();
  const { linkId } = active;
  const { pubId, employeeId, docRef, downloadUrl } = useStaffPayslip();
  // The `er:` prefix keeps this answer apart from the one that the employee's own screen stores
  // under `emp:`.
  const query = useLinkQuery(linkId, `er:${linkId}:emp:${employeeId}:payslip:${pubId}`, (id) =>
    getEmployeePayslip(id, employeeId, pubId),
  );
  return (
    <PayslipPage
      active={active}
      query={query}
      docRef={docRef}
      downloadUrl={downloadUrl}
      fullPath={`${PATHS.staffPayslip}/${pubId}/full?employeeId=${employeeId}`}
      pending={
        <LinkGate state={active}>
          {query.error ? (
            <QueryError error={query.error} onRetry={() => void query.refetch()} />
          ) : (
            <Spinner />
          )}
        </LinkGate>
      }
    />
  );
}

export function EmployerFullPayslip() {
  const t = useT();
  // The two addresses serve different ends: the preview fills the page, the download goes to the
  // menu.
  const { docRef, previewUrl, downloadUrl } = useStaffPayslip();
  return (
    <PdfViewer
      title={t("payslips.fullPayslip")}
      active={useEmployer()}
      docRef={docRef}
      previewUrl={previewUrl}
      downloadUrl={downloadUrl}
      captureKey="full-payslip"
    />
  );
}
