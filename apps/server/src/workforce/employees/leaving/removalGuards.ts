/** The checks that can block an employee's removal, for any caller. */
import type { Refusal } from "@quorvex/contracts/refusal";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import type { EmployeeRecord } from "../../../records/workforce/employees.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { Teams } from "../../../records/accounts/teams.ts";
import { lockState } from "../payrollIds/lockState.ts";
import { type Refused, refused, refusedByCode } from "../../../platform/requests/refused.ts";

const HMRC_KNOWN: Refusal = {
  code: "EMPLOYEE_DELETE_HMRC_KNOWN",
  tr: 'Bu çalışan HMRC\'ye bildirildi ve ayrılışı bildirilmedi. Silmek HMRC kaydını kapatmaz: ayrıldıysa önce "Ayrılan olarak işaretle" ile son bordroyu gönderin. Yanlışlıkla eklendiyse yine de silebilirsiniz (onay gerekir).',
  en: "This employee is known to HMRC and no leaving date was reported. Removing them does not close HMRC's record: if they left, mark them as a leaver and send the final payroll first. Confirm to remove anyway.",
};
const HAS_PAYROLLS: Refusal = {
  code: "EMPLOYEE_HAS_PAYROLLS",
  tr: 'Bordrosu olan çalışan kaldırılamaz; ayrıldıysa "İşten Çıkar" ile ayrılan olarak işaretleyin.',
  en: 'An employee with payrolls cannot be removed; if they left, use "Mark as Leaver".',
};

/** Refuses to remove a team member's employee record: the member's companies would have no manager. */
async function teamMemberRefusal(
  { _id, role }: EmployeeRecord,
  { agentId }: CompanyRecord,
): Promise<Refused | null> {
  if (role !== "accountingManager") return null;
  const member = await Teams.findOne({ agentId, employeeId: _id, status: { $ne: "removed" } })
    .select("email")
    .lean();
  if (!member) return null;
  const managedCompanyCount = await Companies.countDocuments({ teamID: member._id });
  const message =
    managedCompanyCount > 0
      ? `Bu çalışan bir team üyesi olarak ${managedCompanyCount} şirket yönetiyor. Silmeden önce yönettiği şirketleri başka bir team üyesine taşıyın veya bu team üyesini kaldırın.`
      : "Bu çalışan bir team üyesi olarak kayıtlı. Silmeden önce team üyeliğini kaldırın.";
  const data = { teamMemberId: member._id, teamMemberEmail: member.email, managedCompanyCount };
  return refusedByCode(400, "EMPLOYEE_IS_TEAM_MEMBER", { message, data });
}

/**
 * HMRC's record of the employment stays open when its employee is just removed, and adding the person again makes a
 * second one (RTI Data Items Guide, item 38); so that needs a confirmation.
 */
export async function _employeeDeleteGuards(
  employee: EmployeeRecord,
  company: CompanyRecord,
  isConfirmed: boolean,
): Promise<Refused | null> {
  const refusal = await teamMemberRefusal(employee, company);
  if (refusal) return refusal;
  const state = await lockState(employee._id, company);
  const isSent = Boolean(state && state.inFlight.length + state.maybeSent.length > 0);
  if (state && (state.hmrcId || state.unknownOld || isSent)) {
    if (state.leaverReported) return null;
    const { payrollId, hmrcId, previousSoftware } = state;
    if (!isConfirmed) {
      return refused(409, HMRC_KNOWN, { data: { payrollId, hmrcId } });
    }
    // The confirmation is for somebody entered by mistake. A payroll may have been made since the list was read.
    if (!previousSoftware) return null;
  }
  const hasPayrolls = await Payrolls.exists({ employee: employee._id, company: company._id });
  return hasPayrolls ? refused(409, HAS_PAYROLLS) : null;
}
