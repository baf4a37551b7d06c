/** What stands above a request's thread. */
import type { ClientRequestDetail } from "@quorvex/contracts/serviceRequest";
import { router } from "expo-router";
import type { ReactNode } from "react";
import { AppText } from "../../components/AppText";
import { Card } from "../../components/Card";
import { IconTile } from "../../components/IconTile";
import { ListItem } from "../../components/ListItem";
import { Column, Row } from "../../components/Stack";
import { useT } from "../../i18n/language";
import { formatDate } from "../../lib/format";
import { PATHS } from "../../lib/paths";
import { payDateLine, translatePeriodLabel } from "../../lib/payPeriod";
import { useTheme } from "../../theme/ThemeProvider";
import { AnswerRows } from "./AnswerRows";
import { openingMessage, requestAnswers } from "./answers";
import { initialsOf, kindLabel, RES_LABEL, titleOf } from "./requestLook";
import { AttachmentRows, type OpenAttachment } from "./RequestThread";
import { StatusBadge } from "./StatusBadge";

/**
 * `onOpen` receives the file id of a pressed attachment, and `action` is left to the caller, so
 * the card knows nothing about withdrawing.
 */
interface RequestCardProps {
  request: ClientRequestDetail;
  onOpen: OpenAttachment;
  /** Stands beside the date. */
  action?: ReactNode;
}

/**
 * Heads the screen with the title, status and date, then the answers and files below a hairline.
 * That lower block is dropped when there is neither an answer nor a file, so no empty rule is
 * drawn.
 */
export function RequestCard({ request, onOpen, action }: RequestCardProps) {
  const t = useT();
  const { colors, space, border } = useTheme();
  // `requestAnswers` builds a new array on each call, so pushing the employee row below changes
  // nothing that is shared.
  const answers = requestAnswers(request, t);
  // The linked row shows only the pay run, so the employee is named here.
  if (request.source === "employer" && request.batchId && request.employeeName)
    answers.push(["requests.employee", request.employeeName]);
  // With an opening message the files appear in the first bubble of the thread. They are listed
  // here only when there is no such bubble, so a file is shown once and never lost.
  const attachments = openingMessage(request) ? [] : request.attachments;
  return (
    <Card style={{ gap: space.scale[4] }}>
      <Row gap={12}>
        <Column fill gap={4}>
          {/* Without a subject the kind is the title. */}
          {Boolean(request.subject) && (
            <AppText variant="label" color="text2">
              {kindLabel(request.kind, t)}
            </AppText>
          )}
          <AppText role="heading" aria-level={2} variant="sheetTitle">
            {titleOf(request, t)}
          </AppText>
        </Column>
        <StatusBadge status={request.status} />
      </Row>
      <Row gap={12}>
        <AppText variant="bodySmall" color="text2" style={{ flex: 1 }}>
          {`${t("requests.updated")} ${formatDate(request.updatedAt)}`}
        </AppText>
        {action}
      </Row>
      {answers.length + attachments.length > 0 && (
        <Column
          gap={10}
          style={{
            marginTop: space.scale[4],
            paddingTop: space.scale[12],
            borderTopWidth: border.hairline,
            borderColor: colors.line,
          }}
        >
          <AnswerRows answers={answers} />
          <AttachmentRows attachments={attachments} color="accent" onOpen={onOpen} />
        </Column>
      )}
    </Card>
  );
}

/** Leads to what the request is about. */
export function LinkedRow({ request }: { request: ClientRequestDetail }) {
  const t = useT();
  const { space } = useTheme();
  // At most one row is shown, in the order payslip, pay run, employee. A request with both a
  // `publicationId` and a `batchId` therefore links to the payslip alone.
  const { publicationId, payslipShort, batchId, batchPaidOn, employeeId, employeeName } = request;
  if (publicationId)
    return (
      <ListItem
        chevron
        leadingIcon="receipt"
        title={t("requests.viewPayslip")}
        subtitle={payslipShort ? translatePeriodLabel(payslipShort, t) : t("requests.payslip")}
        onPress={() => router.push(`${PATHS.payslips}/${publicationId}`)}
      />
    );
  // The payslip row above serves both sources. The pay run and employee rows below lead to
  // employer pages, so a request from any other source ends here.
  if (request.source !== "employer") return null;
  // The pay run wins over the employee, which is why `RequestCard` adds the employee's name to its
  // answers when a batch is set.
  if (batchId)
    return (
      <ListItem
        chevron
        leadingIcon="run"
        title={t("requests.payRun")}
        subtitle={payDateLine(batchPaidOn, t)}
        onPress={() => router.push(`${PATHS.payruns}/${batchId}`)}
      />
    );
  // An employer's general request may be about nothing in particular, and then no row is shown.
  if (!employeeId) return null;
  // The page needs only the id. Without a name the generic label moves up to the title, and the
  // subtitle is dropped so that the label is not shown twice.
  return (
    <ListItem
      chevron
      leading={<IconTile text={initialsOf(employeeName ?? "")} size={space.scale[36]} />}
      title={employeeName ?? t("requests.employee")}
      subtitle={employeeName ? t("requests.employee") : undefined}
      onPress={() => router.push(`${PATHS.employees}/${employeeId}`)}
    />
  );
}

/**
 * Shows the outcome once the status is "rejected" or "resolved" and a resolution exists. Any other
 * status renders nothing, even if a resolution is present. A resolution type missing from
 * `RES_LABEL` falls back to the general closed label, so a new type from the service still gets a
 * readable card.
 */
export function ResultCard({ request: { status, resolution } }: { request: ClientRequestDetail }) {
  const t = useT();
  // Picks only the icon and its tone. The wording comes from the resolution type.
  const isDeclined = status === "rejected";
  if (!resolution || !(isDeclined || status === "resolved")) return null;
  return (
    <Card>
      <Row gap={12}>
        <IconTile icon={isDeclined ? "x" : "check"} tone={isDeclined ? "rose" : "green"} />
        <Column fill gap={2}>
          <AppText variant="label" color="text2">
            {t("requests.resultTitle")}
          </AppText>
          <AppText variant="bodyBold">{t(RES_LABEL[resolution.type] ?? "requests.closed")}</AppText>
          {Boolean(resolution.note) && <AppText variant="sub">{resolution.note}</AppText>}
        </Column>
      </Row>
    </Card>
  );
}
