import type { StaffRequestDetail } from "@quorvex/contracts/serviceRequest";
import { isOpenStatus } from "@quorvex/rules/phone/mobilePolicy";
import { Banner } from "@quorvex/ui/Banner";
import { Disclosure } from "@quorvex/ui/Disclosure";
import { buttonClass } from "@quorvex/ui/styles.ts";
import { Link } from "react-router";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { formatDate, formatDateTime } from "../../shared/formats/dates.ts";
import { fullName } from "../../shared/formats/names.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { Attachments } from "./Attachments.tsx";
import { MESSAGE_PREVIEW_LENGTH, messageOf, summarizePayload } from "./summarizePayload.ts";
import { texts } from "./texts.ts";

export function RequestContent({ request }: { request: StaffRequestDetail }) {
  const t = useT(texts);
  const { employeeId, companyId, batchId, batchPaidOn, publicationId, resolution } = request;
  const message = messageOf(request);
  const profile = `/employee/${employeeId}`;
  return (
    <>
      <dl className="grid grid-cols-[minmax(6rem,auto)_1fr] gap-x-6 gap-y-2 text-sm">
        {employeeId && (
          <>
            <dt className="text-muted">{t("requests.panel.employee")}</dt>
            <dd>
              <Link to={profile} className="link">
                <EmployeeName id={employeeId} />
              </Link>
            </dd>
          </>
        )}
        {batchId && batchPaidOn && (
          <>
            <dt className="text-muted">
              {t(publicationId ? "requests.panel.payslip" : "requests.panel.payRun")}
            </dt>
            <dd>
              <Link to={`/payroll/${companyId}/run/${batchId}`} className="link">
                {t("requests.panel.payday", { date: formatDate(batchPaidOn) })}
              </Link>
            </dd>
          </>
        )}
        {summarizePayload(request, t).map(([label, value]) => (
          <div key={label} className="contents">
            <dt className="text-muted">{label}</dt>
            <dd className="wrap-anywhere whitespace-pre-wrap">{value}</dd>
          </div>
        ))}
      </dl>
      {message.length > MESSAGE_PREVIEW_LENGTH && (
        <Disclosure title={t("requests.panel.wholeMessage")}>
          <p className="text-sm wrap-anywhere whitespace-pre-wrap">{message}</p>
        </Disclosure>
      )}
      <Attachments files={request.attachments} />
      {request.kind === "details_change" && employeeId && isOpenStatus(request.status) && (
        <Banner
          tone="info"
          actions={
            <Link to={profile} className={buttonClass("secondary", "sm")}>
              {t("requests.panel.openProfile")}
            </Link>
          }
        >
          {t("requests.panel.changeInProfile")}
        </Banner>
      )}
      {request.status === "withdrawn" && (
        <Banner tone="neutral">{t("requests.panel.withdrawn")}</Banner>
      )}
      {resolution && !isOpenStatus(request.status) && (
        <Banner
          tone={request.status === "resolved" ? "success" : "neutral"}
          title={t(`requests.resolution.${resolution.type}`)}
        >
          {[formatDateTime(resolution.at), resolution.note].filter(Boolean).join(" · ")}
        </Banner>
      )}
    </>
  );
}

function EmployeeName({ id }: { id: string }) {
  const t = useT(texts);
  const employee = useLoad(() => employeesAPI.getById(id), [id]);
  return fullName(employee.data?.data.employee) || t("requests.panel.openProfile");
}
