/** Display labels for FPS elements in errors, and where to correct the company's fields. */

/** Container elements, which are not fields themselves. */
const CONTAINERS: ReadonlySet<string> = new Set([
  "GovTalkMessage",
  "Body",
  "IRenvelope",
  "IRheader",
  "FullPaymentSubmission",
  "EmployerPaymentSummary",
  "Employee",
  "Employment",
  "Payment",
  "NIlettersAndValues",
  "FiguresToDate",
  "Starter",
]);

/**
 * Keyed by element name alone, without the parent, so one label has to fit wherever the name
 * occurs: TaxablePay stands under both FiguresToDate and Payment. Names that look alike get
 * distinct labels, such as StudentLoan for the starter flag, StudentLoansTD for the running total
 * and StudentLoanRecovered for the period. The words in brackets tell the user whether to look in
 * the company, director or agent data.
 */
const FIELD_LABELS: Readonly<Record<string, string>> = {
  TaxablePay: "Taxable pay",
  TaxDeductedOrRefunded: "Tax deducted/refunded",
  TaxCode: "Tax code",
  PayFreq: "Pay frequency",
  PmtDate: "Payment date",
  LateReason: "Late reporting reason",
  StudentLoan: "Student loan (new starter)",
  PlanType: "Student loan plan",
  StudentLoansTD: "Student loan (year to date)",
  StudentLoanRecovered: "Student loan recovered",
  PostgradLoan: "Postgraduate loan (new starter)",
  PostgradLoansTD: "Postgraduate loan (year to date)",
  PostgradLoanRecovered: "Postgraduate loan recovered",
  DednsFromNetPay: "Deductions from net pay",
  BenefitsTaxedViaPayroll: "Payrolled benefits",
  NIletter: "NI category letter",
  GrossEarningsForNICsInPd: "Gross earnings for NICs (period)",
  GrossEarningsForNICsYTD: "Gross earnings for NICs (year to date)",
  AtLELYTD: "Earnings at LEL (YTD)",
  LELtoPTYTD: "Earnings LEL→PT (YTD)",
  PTtoUELYTD: "Earnings PT→UEL (YTD)",
  TotalEmpNICInPd: "Total employer NIC (period)",
  TotalEmpNICYTD: "Total employer NIC (YTD)",
  EmpeeContribnsInPd: "Employee NIC (period)",
  EmpeeContribnsYTD: "Employee NIC (YTD)",
  NINO: "National Insurance number",
  BirthDate: "Date of birth",
  Gender: "Gender",
  StartDate: "Start date",
  LeavingDate: "Leaving date",
  OfficeNo: "HMRC office number (company)",
  PayeRef: "Employer PAYE reference (company)",
  AORef: "Accounts Office reference (company)",
  COTAXRef: "Corporation Tax UTR (company)",
  SAUTR: "Self Assessment UTR (company)",
  EmpRefs: "Employer references (company)",
  Email: "Email (company / director / agent)",
  AgentID: "Agent ID (agent profile)",
  PostCode: "Agent postcode (agent profile)",
};

/** The element's name, or null for a container. An element without a label is shown by its name. */
export function shownField(element: string | undefined): string | null {
  // An undefined name gives null as well, so callers have one case for "no field to show". Names
  // are matched exactly: "Employment" gives null, "NINO" gives "NINO". The result is still the
  // element name; labelOf turns it into a label.
  return element === undefined || CONTAINERS.has(element) ? null : element;
}

export function labelOf(field: string): string {
  // Falls back to the name itself, so the result can be shown without a further check: "PayFreq"
  // gives "Pay frequency", while "WeekNo", which has no entry, stays "WeekNo". Containers are not
  // filtered here; that is the task of shownField.
  return FIELD_LABELS[field] ?? field;
}
