/** The fields that only one kind of short request has. */
import { QUERY_CATEGORIES, REQUESTED_DOCUMENTS } from "@quorvex/contracts/requestPayloads";
import { getPayruns } from "../../api/employer";
import { EmailField } from "../../components/CredentialFields";
import { ErrorLine } from "../../components/ErrorLine";
import { Field } from "../../components/Field";
import { Footnote } from "../../components/Footnote";
import { SelectField } from "../../components/SelectField";
import { Column, Row } from "../../components/Stack";
import { TextLink } from "../../components/TextLink";
import { useActiveLink } from "../../hooks/useActiveLink";
import type { Draft } from "../../hooks/useDraft";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { formatDate, money } from "../../lib/format";
import { paymentDate } from "../../lib/payPeriod";
import { runTitle } from "../payRuns/runTitle";
import { payslipsOfEveryYear, useEmployeeOptions } from "./requestData";
import type { OpenedWith, RequestDraft } from "./requestDraft";
import { CATEGORY_VALUES, DOC_VALUES } from "./requestLook";
import type { RequestSender } from "./useSendRequest";

/**
 * One shape for all the kinds, so a form can render any of these field sets with the same props.
 * What the form was opened with decides which selects are locked, the draft holds the values, and
 * the sender supplies the errors by field path.
 */
export interface KindFieldsProps {
  linkId: string;
  opened: OpenedWith;
  draft: Draft<RequestDraft>;
  sender: RequestSender;
}

/** Under a select whose options couldn't be loaded. */
function OptionsError({ error, refetch }: { error: unknown; refetch: () => Promise<void> }) {
  // Callers spread a whole query result into this, so it can always be rendered: without an error
  // it draws nothing. The select above it stays in place, only with no options from the failed
  // load.
  const t = useT();
  if (!error) return null;
  return (
    <Row gap={12}>
      <Column fill>
        <ErrorLine text={errorText(error, t)} />
      </Column>
      <TextLink label={t("common.retry")} onPress={() => void refetch()} />
    </Row>
  );
}

/**
 * A payslip is labelled with its payment date and net pay. Where paymentDate gives nothing, the
 * period's own label takes the place of the date, so that the option isn't left with the amount
 * alone.
 */
export function PayslipQueryFields({ linkId, opened, draft, sender }: KindFieldsProps) {
  const t = useT();
  // The key holds the link's id, so payslips cached for one link don't turn up under another.
  const payslips = useLinkQuery(linkId, `emp:${linkId}:allPayslips`, payslipsOfEveryYear);
  // A form opened from a payslip keeps to it: the select is locked and a note says why. The select
  // still shows the draft's publicationId, so the draft has to hold that id too.
  const isLinked = opened.publicationId !== "";
  return (
    <>
      <SelectField
        label={t("requests.category")}
        placeholder={t("requests.chooseCategory")}
        help={t("requests.categoryHelp")}
        options={QUERY_CATEGORIES.map((value) => ({ value, label: t(CATEGORY_VALUES[value]) }))}
        value={draft.values.category}
        onChange={draft.set("category")}
        error={sender.errorAt("category")}
      />
      <SelectField
        label={t("requests.payslip")}
        placeholder={t("requests.choosePayslip")}
        options={(payslips.data ?? []).map(({ pubId, period, net }) => ({
          value: pubId,
          label: `${paymentDate(period) || period.label} · ${money(net)}`,
        }))}
        locked={isLinked}
        value={draft.values.publicationId}
        onChange={draft.set("publicationId")}
        error={sender.errorAt("publicationId")}
      />
      {isLinked && <Footnote>{t("requests.payslipLinked")}</Footnote>}
      <OptionsError {...payslips} />
    </>
  );
}

/**
 * The name is both the draft's key and the end of the staff text key; the path is where the sender
 * looks up errors. They differ, as the draft is flat and the paths are nested: firstName belongs
 * to name.first. The order here is the order on screen.
 */
const ADDRESS_AND_NAME = [
  { name: "line1", path: "address.line1", autoComplete: "address-line1" },
  { name: "line2", path: "address.line2", autoComplete: "address-line2" },
  { name: "postcode", path: "address.postcode", autoComplete: "postal-code" },
  { name: "firstName", path: "name.first", autoComplete: "given-name" },
  { name: "lastName", path: "name.last", autoComplete: "family-name" },
] as const;

/**
 * Email and phone stand outside the table because they use other labels and inputs, and their
 * error path equals their draft key. Text inputs spread inputAt, while the selects of the other
 * kinds take only an error from errorAt.
 */
export function DetailsChangeFields({ draft, sender }: KindFieldsProps) {
  const t = useT();
  return (
    <>
      <Footnote>{t("requests.newDetailsHint")}</Footnote>
      {ADDRESS_AND_NAME.map(({ name, path, autoComplete }) => (
        <Field
          key={name}
          label={t(`staff.${name}`)}
          autoCapitalize={name === "postcode" ? "characters" : "words"}
          autoCorrect={false}
          autoComplete={autoComplete}
          value={draft.values[name]}
          onChangeText={draft.set(name)}
          {...sender.inputAt(path)}
        />
      ))}
      <EmailField
        testID="request.email"
        label={t("requests.emailLabel")}
        autoComplete="email"
        value={draft.values.email}
        onChangeText={draft.set("email")}
        {...sender.inputAt("email")}
      />
      <Field
        testID="request.phone"
        label={t("requests.phoneLabel")}
        inputMode="tel"
        autoComplete="tel"
        value={draft.values.phone}
        onChangeText={draft.set("phone")}
        {...sender.inputAt("phone")}
      />
    </>
  );
}

/**
 * The purpose has no draft field of its own: it is kept as the message, and its errors are looked
 * up under that name.
 */
export function DocumentRequestFields({ draft, sender }: KindFieldsProps) {
  const t = useT();
  return (
    <>
      <SelectField
        label={t("requests.document")}
        placeholder={t("requests.chooseDocument")}
        options={REQUESTED_DOCUMENTS.map((value) => ({ value, label: t(DOC_VALUES[value]) }))}
        value={draft.values.docType}
        onChange={draft.set("docType")}
        error={sender.errorAt("docType")}
      />
      <Field
        multiline
        label={t("requests.docPurpose")}
        value={draft.values.message}
        onChangeText={draft.set("message")}
        {...sender.inputAt("message")}
      />
    </>
  );
}

/**
 * Serves two kinds of request. Locked, it shows the employee a question is about; unlocked, it
 * offers an optional choice for a correction. Both use the draft's employeeId, and the test id and
 * the label follow the flag.
 */
function EmployeeSelect({ linkId, opened, draft, locked }: KindFieldsProps & { locked?: boolean }) {
  const t = useT();
  const employees = useEmployeeOptions(linkId, opened.employeeId);
  return (
    <>
      <SelectField
        testID={locked ? "request.questionEmployee" : "request.correctionEmployee"}
        label={t(locked ? "requests.employee" : "requests.employeeOptional")}
        placeholder={t("requests.chooseEmployee")}
        options={employees.options}
        locked={locked}
        value={draft.values.employeeId}
        onChange={draft.set("employeeId")}
      />
      <OptionsError {...employees} />
    </>
  );
}

/**
 * Both selects are optional here. A run's label leaves out an empty part together with its
 * separator: a title "May" without a date gives "May", not "May · ".
 */
export function CorrectionFields(props: KindFieldsProps) {
  const { linkId, opened, draft, sender } = props;
  const t = useT();
  // Without this right the employee select isn't mounted at all, so its options aren't requested
  // either, and a note takes its place.
  const { canStaffChanges } = useActiveLink();
  const runs = useLinkQuery(linkId, `er:${linkId}:payruns:all`, (id) => getPayruns(id));
  // An empty batchId means that the form wasn't opened from a pay run, and leaves the choice free.
  const isLinked = opened.batchId !== "";
  return (
    <>
      <SelectField
        testID="request.payRun"
        label={t("requests.payRunOptional")}
        placeholder={t("requests.choosePayRun")}
        options={(runs.data?.items ?? []).map(({ batchId, period, payDate }) => ({
          value: batchId,
          label: [runTitle(period.month, t), formatDate(payDate)].filter(Boolean).join(" · "),
        }))}
        locked={isLinked}
        value={draft.values.batchId}
        onChange={draft.set("batchId")}
        error={sender.errorAt("batchId")}
      />
      {isLinked && <Footnote>{t("requests.payRunLinked")}</Footnote>}
      <OptionsError {...runs} />
      {canStaffChanges ? (
        <EmployeeSelect {...props} />
      ) : (
        <Footnote>{t("requests.correctionOwnerOnly")}</Footnote>
      )}
    </>
  );
}

/**
 * A question has a field of its own only when an employer opened it about an employee. An empty
 * employeeId is falsy, so a general question gets null, as does any question from someone who
 * isn't acting as an employer.
 */
export function QuestionFields(props: KindFieldsProps) {
  const { isEmployer } = useActiveLink();
  return isEmployer && props.opened.employeeId ? <EmployeeSelect {...props} locked /> : null;
}
