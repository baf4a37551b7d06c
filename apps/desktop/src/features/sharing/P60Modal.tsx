/*
 * Gives out an employee's P60 for a tax year that has ended, by download, email, copied link or
 * WhatsApp. The user first picks the year, and the submit button then runs the action that the
 * caller chose. Download and copying finish here and close the dialog. Email and WhatsApp first
 * ask the server, then store the next step in state, and that state replaces the year dialog with
 * the matching send dialog.
 */
import type { RecordId } from "@quorvex/contracts/employee";
import { ukToday } from "@quorvex/rules/calendar/days";
import { SUPPORTED_TAX_YEARS, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { idText } from "@quorvex/rules/rti/fieldText";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Dialog } from "@quorvex/ui/Dialog";
import { toast } from "@quorvex/ui/toast.ts";
import { FileText } from "lucide-react";
import { useState } from "react";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { fullName } from "../../shared/formats/names.ts";
import { formatTaxYear } from "../../shared/formats/taxYears.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { saveBlob } from "../../shared/saveBlob.ts";
import { linkFailureText, urlOf } from "./linkErrors.ts";
import { SendEmailModal } from "./SendEmailModal.tsx";
import { SendWhatsappModal } from "./SendWhatsappModal.tsx";
import { phoneOf, type ShareRecipient } from "./shareTarget.ts";
import { texts } from "./texts.ts";

export type P60Action = "download" | "email" | "copyLink" | "whatsapp";

type Props = {
  employee: ShareRecipient & { _id: RecordId };
  action: P60Action;
  onClose: () => void;
};

/** The tax years that have ended, newest first. */
function endedYears(): number[] {
  // The running year has no P60 yet, hence the minus one: on 26 October 2026 the UK tax year began
  // in 2026, so `last` is 2025. It heads the list even if SUPPORTED_TAX_YEARS lacks it, and the
  // strict `<` below keeps it from appearing twice.
  const last = taxYearOf(ukToday()).startYear - 1;
  return [last, ...SUPPORTED_TAX_YEARS.filter((year) => year < last).toReversed()];
}

export function P60Modal({ employee, action, onClose }: Props) {
  const t = useT(texts);
  const years = endedYears();
  // Kept as a string because the select works with string values; `taxYear` is the number that the
  // API calls get.
  const [year, setYear] = useState(String(years[0]));
  // Undefined while the year is being picked. An object carries the finished link for WhatsApp;
  // "email" needs no link, as that dialog does its own sending.
  const [next, setNext] = useState<{ url: string } | "email">();
  const [employeeId, name, taxYear] = [idText(employee._id), fullName(employee), Number(year)];
  const label = formatTaxYear(taxYear);

  async function download() {
    const pdf = await employeesAPI.downloadP60Pdf(employeeId, taxYear);
    // Runs of white space become one underscore, and the slash in a label such as 2025/26 becomes
    // a hyphen, since a slash cannot stand in a file name.
    saveBlob(pdf, `${name.replaceAll(/\s+/gu, "_")}_P60_${label.replace("/", "-")}.pdf`);
    toast.success(t("employees.p60.downloaded"));
    onClose();
  }

  async function perform() {
    if (action === "download") return download();
    // Without a channel the server only checks that this year's P60 can be given.
    const answer = await employeesAPI.generateP60(
      employeeId,
      taxYear,
      action === "email" ? undefined : action,
    );
    // This comes before any use of urlOf, because the email request names no channel and its
    // answer is not read for a link.
    if (action === "email") return setNext("email");
    if (action === "whatsapp") return setNext({ url: urlOf(answer) });
    // The toast and the close wait for the clipboard. If the browser refuses the write, neither
    // happens and the dialog stays open for another try.
    await navigator.clipboard.writeText(urlOf(answer));
    toast.success(t("employees.p60.linkCopied"));
    return onClose();
  }

  // A failure code with its own P60 text wins; other failures fall back to the general link texts.
  const run = useAction(perform, {
    onError: (failure) =>
      toast.error(
        t.find(`employees.p60.errors.${failure.code ?? ""}`) ??
          linkFailureText(failure, t, t("employees.p60.error")),
        { durationMs: 6000 },
      ),
  });

  // These returns must stay below the hooks, which React needs to run in the same order on each
  // render. The send dialogs get the same onClose, so closing them ends the whole flow and does
  // not lead back to the year choice.
  if (next === "email")
    return <SendEmailModal p60={{ employeeId, taxYear }} employee={employee} onClose={onClose} />;
  if (next)
    return (
      <SendWhatsappModal
        title={`P60 ${label}`}
        phone={phoneOf(employee)}
        shareUrl={next.url}
        onClose={onClose}
      />
    );
  return (
    <Dialog
      size="sm"
      icon={FileText}
      title="P60"
      description={name}
      onClose={onClose}
      isChanged="never"
      onSubmit={run.attempt}
      submitLabel={t(`employees.p60.actions.${action}`)}
    >
      <CustomSelect
        label={t("employees.p60.taxYear")}
        hint={t("employees.p60.hint")}
        value={year}
        onChange={setYear}
        options={years.map((start) => ({ value: String(start), label: formatTaxYear(start) }))}
      />
    </Dialog>
  );
}
