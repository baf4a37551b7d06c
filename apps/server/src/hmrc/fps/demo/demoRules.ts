/** Validation rules for a demo FPS. Only some are enforced; the others are served as documentation. */
import { type Answers, answersIn } from "@quorvex/rules/employment/typedAnswers";
import { textOf } from "@quorvex/rules/rti/fieldText";
import {
  type Finding,
  FPS_VALIDATION_RULES as RULES,
  type FpsDataCheck,
  isOutside,
  listIn,
  textsOf,
} from "../fpsValidationRules.ts";

/**
 * Looked up only when the header holds an agent. validateFPSData reports a gap here as a warning,
 * so an incomplete agent leaves isValid untouched. The same list is served as
 * conditional.agent.required, so a path added here changes both the check and the documentation.
 */
const AGENT = [
  "agentId",
  "company",
  "address.lines",
  "contact.name.forename",
  "contact.name.surname",
] as const;

/** Paths are relative to the block that the entry names. */
export const FPS_VALIDATION_RULES = {
  required: {
    header: {
      keys: ["UTR", "TaxOfficeNumber", "TaxOfficeReference"],
      periodEnd: true,
      defaultCurrency: true,
      sender: true,
      irMark: true,
      principal: ["contact.name.forename", "contact.name.surname", "contact.email.address"],
    },
    fullPaymentSubmission: {
      empRefs: ["officeNo", "payeRef", "aoRef"],
      relatedTaxYear: true,
    },
    employees: {
      employeeDetails: [
        "nino",
        "name.forename",
        "name.surname",
        "address.lines",
        "birthDate",
        "gender",
      ],
      employment: [
        "payId",
        "figuresToDate.taxablePay",
        "figuresToDate.totalTax",
        "payment.payFreq",
        "payment.pmtDate",
        "payment.taxCode.value",
        "payment.taxablePay",
        "payment.taxDeductedOrRefunded",
      ],
    },
  },
  conditional: {
    agent: { required: AGENT },
    ...RULES.conditional,
    starter: { ...RULES.conditional.starter, required: ["startDate", "startDec"] },
  },
  enumerations: {
    ...RULES.enumerations,
    sender: [
      "Individual",
      "Company",
      "Agent",
      "Bureau",
      "Partnership",
      "Trust",
      "Employer",
      "Government",
      "Acting in Capacity",
      "Other",
    ],
    lateReason: ["A", "B", "C", "D", "E", "F", "G", "H"],
  },
  patterns: {
    ...RULES.patterns,
    postcode: /^[A-Z](?:\d|\d\d|[A-HJ-Y]\d\d?|\d[A-Z]|[A-HJ-Y]\d?[A-Z]) \d[ABD-HJLNP-UW-Z]{2}$/u,
  },
  constraints: RULES.constraints,
} as const;

/** Undefined if any segment of the path is missing. */
function getNestedValue(source: unknown, path: string): unknown {
  // Walks one segment at a time: "contact.name.forename" reads contact, then name, then forename.
  // answersIn wraps the value at every step, including the undefined that an absent segment leaves
  // behind, so the walk goes on to the end of the path instead of stopping early.
  return path.split(".").reduce((value, key) => answersIn(value)[key], source);
}

/** An empty list counts as present; an amount of 0 counts as missing. */
function missing(source: unknown, paths: readonly string[]): string[] {
  // The test is for falsiness, so an empty string and false count as missing too. The result keeps
  // the order of the paths and holds the path itself, such as "nino eksik"; callers put the name
  // of the block in front.
  return paths.filter((path) => !getNestedValue(source, path)).map((path) => `${path} eksik`);
}

function headerErrors(header: Answers): string[] {
  // Taking keys and principal out leaves periodEnd, defaultCurrency, sender and irMark in single.
  // Only the names of these are used, not their true values, so a further flag added to
  // required.header is checked without any change here.
  const { keys, principal: _principal, ...single } = FPS_VALIDATION_RULES.required.header;
  // A missing keys block gives one message instead of one for each of its three keys. For the
  // principal only its presence is tested here; the paths listed for it are not looked up.
  return [
    ...(header["keys"]
      ? missing(header["keys"], keys).map((text) => `Key ${text}`)
      : ["Keys bölümü eksik"]),
    ...missing(header, Object.keys(single)).map((text) => `Header ${text}`),
    ...textsOf([[!header["principal"], "Principal bölümü eksik"]]),
  ];
}

/**
 * Without employeeDetails the employment block is not examined, so that employee gets a single
 * message. Without employment the gaps found in the details are kept and one message is added for
 * the block.
 */
function requiredOfEmployee({ employeeDetails, employment }: Answers): string[] {
  const { required } = FPS_VALIDATION_RULES;
  if (!employeeDetails) return ["EmployeeDetails eksik"];
  const details = missing(employeeDetails, required.employees.employeeDetails);
  return employment
    ? [...details, ...missing(employment, required.employees.employment)]
    : [...details, "Employment eksik"];
}

/**
 * A check returns its texts without saying which employee they concern, and an empty list when it
 * finds nothing. ofEach adds the number, so a check must not add one itself.
 */
type EmployeeCheck = (employee: Answers) => string[];

function ofEach(employees: readonly Answers[], check: EmployeeCheck): string[] {
  // Numbers follow the position in the list and start at 1: a missing nino of the first employee
  // reads "Employee 1: nino eksik". flatMap keeps the employees in order and drops those without
  // findings.
  return employees.flatMap((employee, index) =>
    check(employee).map((text) => `Employee ${index + 1}: ${text}`),
  );
}

/**
 * Goes from the outside in and stops at the first missing block, so a document without a header
 * yields one message from here. The code, format and range checks in validateFPSData run
 * regardless and may add their own.
 */
function requiredErrors({ header, fullPaymentSubmission }: Answers, employees: readonly Answers[]) {
  if (!header) return ["Header bölümü eksik"];
  const ofHeader = headerErrors(answersIn(header));
  if (!fullPaymentSubmission) return [...ofHeader, "FullPaymentSubmission bölümü eksik"];
  const { empRefs } = answersIn(fullPaymentSubmission);
  const refs = FPS_VALIDATION_RULES.required.fullPaymentSubmission.empRefs;
  // The employer references and the employees are checked independently, so faults in both are
  // reported together. An empty list of employees is itself an error, as ofEach would have nothing
  // to report for it.
  return [
    ...ofHeader,
    ...(empRefs
      ? missing(empRefs, refs).map((text) => `EmpRefs ${text}`)
      : ["EmpRefs bölümü eksik"]),
    ...(employees.length === 0
      ? ["En az bir çalışan gerekli"]
      : ofEach(employees, requiredOfEmployee)),
  ];
}

/**
 * The recovered amount is tested for truthiness, so studentLoan true with studentLoanRecovered 0
 * warns just as an absent amount does. The loan flags come from the starter block, so an employee
 * without one gets no warning.
 */
const loanWarnings: EmployeeCheck = ({ employment }) => {
  const { starter, payment } = answersIn(employment);
  const { studentLoan, postgradLoan } = answersIn(starter);
  const { studentLoanRecovered, postgradLoanRecovered } = answersIn(payment);
  return textsOf([
    [studentLoan && !studentLoanRecovered, "Student loan var ama StudentLoanRecovered eksik"],
    [postgradLoan && !postgradLoanRecovered, "Postgrad loan var ama PostgradLoanRecovered eksik"],
  ]);
};

/**
 * An empty or absent value gives a falsy condition, so this reports wrong codes and leaves absent
 * ones to requiredErrors. The comparison is strict: a number does not match a code written as
 * text.
 */
function outsideList(name: string, value: unknown, known: readonly string[]): Finding {
  const isOutsideList = value && !known.some((one) => one === value);
  return [isOutsideList, `Geçersiz ${name} değeri: ${textOf(value)}`];
}

/**
 * Starter and payment are both optional at this point, since this runs even when requiredErrors
 * has found them missing. The lists for these three codes come unchanged from the shared rules.
 */
const codeErrors: EmployeeCheck = ({ employment }) => {
  const codes = FPS_VALIDATION_RULES.enumerations;
  const { starter, payment } = answersIn(employment);
  const { payFreq, hoursWorked } = answersIn(payment);
  return textsOf([
    outsideList("PayFreq", payFreq, codes.payFreq),
    outsideList("StartDec", answersIn(starter)["startDec"], codes.startDec),
    outsideList("HoursWorked", hoursWorked, codes.hoursWorked),
  ]);
};

/**
 * The patterns need text, so both values go through textOf first. Testing the raw value before the
 * pattern keeps an absent nino or birth date from being reported twice, once as missing and once
 * as malformed.
 */
const formErrors: EmployeeCheck = ({ employeeDetails }) => {
  const forms = FPS_VALIDATION_RULES.patterns;
  const { nino, birthDate } = answersIn(employeeDetails);
  const [number, born] = [textOf(nino), textOf(birthDate)];
  return textsOf([
    [nino && !forms.nino.test(number), `Geçersiz NINO formatı: ${number}`],
    [birthDate && !forms.date.test(born), `Geçersiz doğum tarihi formatı: ${born}`],
  ]);
};

/**
 * The limits come from the shared constraints. They are renamed to periods because the payment has
 * a field that is also called periodsCovered.
 */
const rangeErrors: EmployeeCheck = ({ employment }) => {
  const { monetary, periodsCovered: periods } = FPS_VALIDATION_RULES.constraints;
  const { taxablePay, periodsCovered } = answersIn(answersIn(employment)["payment"]);
  return textsOf([
    [isOutside(taxablePay, monetary), "TaxablePay değeri sınırlar dışında"],
    [isOutside(periodsCovered, periods), "PeriodsCovered değeri sınırlar dışında"],
  ]);
};

/** Errors are ordered by kind, then by employee. Warnings never make a document invalid. */
export function validateFPSData(fpsData: unknown): FpsDataCheck {
  const data = answersIn(fpsData);
  const employees = listIn(answersIn(data["fullPaymentSubmission"])["employees"]);
  const { agent, keys } = answersIn(data["header"]);
  const { UTR: utr } = answersIn(keys);
  // Worked out even when there is no UTR. The test of utr in the errors list below discards the
  // result in that case, because headerErrors already reports the missing key.
  const isUtr = FPS_VALIDATION_RULES.patterns.utr.test(textOf(utr));
  // The order of the spreads is the order in which the texts appear. generateFPSXML joins them
  // into the message of its exception, so moving a line here changes what the user reads.
  const errors = [
    ...requiredErrors(data, employees),
    ...ofEach(employees, codeErrors),
    ...ofEach(employees, formErrors),
    ...textsOf([[utr && !isUtr, "Geçersiz UTR formatı"]]),
    ...ofEach(employees, rangeErrors),
  ];
  // An agent is optional, so its absence gives no warning; only one that is present but incomplete
  // does.
  const warnings = [
    ...(agent ? missing(agent, AGENT).map((text) => `Agent ${text}`) : []),
    ...ofEach(employees, loanWarnings),
  ];
  return { isValid: errors.length === 0, errors, warnings };
}
