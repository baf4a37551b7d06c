/**
 * Basic checks of FPS JSON, for people who write one by hand. Advisory only: the run's checks and HMRC's
 * schema decide whether an FPS may be sent.
 */
import { type Answers, answersIn } from "@quorvex/rules/employment/typedAnswers";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { NINO_PATTERN } from "@quorvex/rules/rti/nino";

/**
 * Inclusive: this amount passes and 1,000,000,000 is the first whole number that doesn't.
 */
const LARGEST_AMOUNT = 999_999_999.99;

/** The constraints of HMRC's data items. Not every entry has a check here. */
export const FPS_VALIDATION_RULES = {
  required: {
    employerData: ["taxOfficeNumber", "taxOfficeReference"],
    employeeData: {
      fields: ["forename", "surname"],
      payment: ["payFreq", "paymentDate", "taxablePay", "taxDeducted"],
      niDetails: [
        "niLetter",
        "grossNicsInPd",
        "grossNicsYTD",
        "totalEmpNICInPd",
        "totalEmpNICYTD",
        "empeeContribnsInPd",
        "empeeContribnsYTD",
      ],
    },
    paymentData: ["periodEnd"],
  },
  conditional: {
    /** A new pensioner has no `startDec`. */
    starter: {
      required: ["startDate"],
      optional: ["studentLoan", "postgradLoan", "seconded", "occPension", "statePension"],
    },
    studentLoan: {
      starter: "studentLoan",
      figuresToDate: "studentLoansTD",
      payment: "studentLoanRecovered",
    },
    postgradLoan: {
      starter: "postgradLoan",
      figuresToDate: "postgradLoansTD",
      payment: "postgradLoanRecovered",
    },
    director: { required: ["directorsNIC", "taxWkOfApptOfDirector"] },
    carBenefits: {
      required: ["make", "firstRegd", "co2", "fuel", "price", "availFrom", "cashEquiv"],
    },
    leaving: { required: ["leavingDate"], optional: ["pmtAfterLeaving"] },
    specialPayments: {
      smp: "smpYTD",
      spp: "sppYTD",
      sap: "sapYTD",
      shpp: "shppYTD",
      spbp: "spbpYTD",
      sncp: "sncpYTD",
    },
  },
  enumerations: {
    payFreq: ["W1", "W2", "W4", "M1", "M3", "M6", "MA", "IO", "IR"],
    startDec: ["A", "B", "C"],
    hoursWorked: ["A", "B", "C", "D", "E"],
    gender: ["M", "F"],
    directorsNIC: ["AN", "AL"],
    /** HMRC's guide has no E. */
    lateReason: ["A", "B", "C", "D", "F", "G", "H"],
    studentLoanPlanType: ["01", "02", "04"],
    trivialCommutationType: ["A", "B", "C"],
    fuel: ["F", "D", "A"],
    taxRegime: ["S", "C"],
  },
  patterns: {
    nino: NINO_PATTERN,
    date: /^\d{4}-\d{2}-\d{2}$/u,
    officeNo: /^\d{3}$/u,
    payeRef: /^[^ ].*$/u,
    aoRef: /^\d{3}P[A-Z]\d{7}[\dX]$/u,
    utr: /^\d{10}$/u,
    email: /^[^@'<>"]+@[^@'<>"]+$/u,
    telephone: /^[\d()\-\s]{1,35}$/u,
  },
  constraints: {
    monetary: { min: 0, max: LARGEST_AMOUNT },
    wholeUnitsMonetary: { min: 0, max: 99_999 },
    nonNegativeMonetary: { min: 0, max: LARGEST_AMOUNT },
    co2: { min: 0, max: 999 },
    zeroEmissionsMileage: { min: 0, max: 9_999 },
    carPrice: { min: 1_000, max: 9_999_999.99 },
    periodsCovered: { min: 1, max: 99 },
    monthNo: { min: 1, max: 12 },
    /** 53, 54 and 56 are the extra paydays of weekly, 2-weekly and 4-weekly pay. */
    weekNo: { min: 1, max: 56 },
  },
} as const;

/**
 * The texts are complete messages, with the employee's position already in them, so a caller can
 * show them as they are.
 */
export interface FpsDataCheck {
  /** No errors; warnings don't count. */
  isValid: boolean;
  /**
   * Grouped by check, so the texts about one employee may be apart from each other.
   */
  errors: string[];
  /**
   * Grouped by employee, with loans before cars. They have no effect on `isValid`.
   */
  warnings: string[];
}

/**
 * Anything that isn't an array gives an empty list, so callers can loop without checking first.
 * Items are converted but none is dropped, which keeps the positions in the messages equal to
 * those in the input.
 */
export function listIn(value: unknown): readonly Answers[] {
  return Array.isArray(value) ? value.map(answersIn) : [];
}

/** For these amounts 0 counts as present. For other fields 0 and empty text count as missing. */
const MAY_BE_ZERO: ReadonlySet<string> = new Set([
  "taxablePay",
  "taxDeducted",
  "grossNicsInPd",
  "grossNicsYTD",
]);

function missing(source: Answers, keys: readonly string[]): string[] {
  // The two tests differ on purpose. A taxablePay of 0 or null is present and only undefined is
  // missing, whereas a forename of "" is missing. The text "0.00" is present under either test.
  return keys.filter((key) => (MAY_BE_ZERO.has(key) ? source[key] === undefined : !source[key]));
}

/** Capitalises a leading "ni" as an abbreviation: "NILetter". */
function capitalised(key: string): string {
  // In "niLetter" the lookahead sees the capital L, so "ni" is replaced as a pair. In a key such
  // as "taxOfficeNumber" the second alternative matches one character and gives "TaxOfficeNumber".
  return key.replace(/^(?:ni(?=[A-Z])|.)/u, (start) => start.toUpperCase());
}

/**
 * Texts follow the order of `keys`, not the order in the source. "eksik" is Turkish for "missing".
 */
function missingItems(source: Answers, keys: readonly string[]): string[] {
  return missing(source, keys).map((key) => `${capitalised(key)} eksik`);
}

function sectionErrors(section: unknown, name: string, keys: readonly string[]): string[] {
  // An absent section gives one error for the whole, not one for each of its items. An empty
  // object goes the other way and has its items listed.
  return section ? missingItems(answersIn(section), keys) : [`${name} bölümü eksik`];
}

/**
 * `applies` is tested for truthiness, so a condition like `nino && ...` can be passed without
 * making it a boolean. The text is built even when the finding doesn't apply, so it has to cope
 * with absent values.
 */
export type Finding = readonly [applies: unknown, text: string];

export function textsOf(findings: readonly Finding[]): string[] {
  // Keeps the order of the findings, on which the order of the messages depends.
  return findings.flatMap(([applies, text]) => (applies ? [text] : []));
}

function addressErrors({ address, nino, starter }: Answers): string[] {
  const { line1, line2, foreignCountry } = answersIn(address);
  // Two lines satisfy every rule below. With fewer, each reason that applies adds its own text, up
  // to three; an employee with a NINO, no foreign country and no start date gets none.
  if (line1 && line2) return [];
  return textsOf([
    [
      !nino,
      "NINO yok — en az iki adres satırı gerekli (7823) / No NINO — at least two address lines needed (7823)",
    ],
    [
      foreignCountry,
      "yurt dışı adres — en az iki adres satırı gerekli (7825) / Address abroad — at least two address lines needed (7825)",
    ],
    [
      answersIn(starter)["startDate"],
      "yeni çalışan — en az iki adres satırı gerekli (7829) / New starter — at least two address lines needed (7829)",
    ],
  ]);
}

function requiredOfEmployee(employee: Answers): string[] {
  // Only the first three items of niDetails are used below, so their order in FPS_VALIDATION_RULES
  // decides which are checked. A new item placed at the front would push out grossNicsYTD.
  const { fields, payment, niDetails } = FPS_VALIDATION_RULES.required.employeeData;
  return [
    ...addressErrors(employee),
    ...missingItems(employee, fields),
    ...sectionErrors(employee["payment"], "Payment", payment),
    // HMRC's schema checks the other four.
    ...sectionErrors(employee["niDetails"], "NIDetails", niDetails.slice(0, 3)),
  ];
}

function loanWarnings(employee: Answers): string[] {
  // Only the starter's loan flags are read, so an employee without a starter section gets no loan
  // warning.
  const { studentLoan, postgradLoan } = answersIn(employee["starter"]);
  const { studentLoanRecovered, postgradLoanRecovered } = answersIn(employee["payment"]);
  // A recovered amount of numeric 0 still gives the warning, but the text "0.00" doesn't, because
  // non-empty text is truthy.
  return textsOf([
    [studentLoan && !studentLoanRecovered, "Student loan var ama StudentLoanRecovered eksik"],
    [postgradLoan && !postgradLoanRecovered, "Postgrad loan var ama PostgradLoanRecovered eksik"],
  ]);
}

/** The 1-based positions of cars that lack a required item. */
function incompleteCars(employee: Answers): number[] {
  // Each level is converted before it is read, so a missing payment or missing benefits ends as an
  // empty list of cars.
  const benefits = answersIn(answersIn(employee["payment"])["benefits"]);
  const { required } = FPS_VALIDATION_RULES.conditional.carBenefits;
  // Complete cars yield nothing but still count: if only the second is incomplete, the result is
  // [2].
  return listIn(benefits["cars"]).flatMap((car, index) =>
    missing(car, required).length > 0 ? [index + 1] : [],
  );
}

/**
 * Both limits are within range. Undefined and text that isn't a number become NaN, for which both
 * comparisons are false, so they are not outside. Null and empty text become 0, which passes a
 * minimum of 0 and fails a minimum of 1.
 */
export function isOutside(value: unknown, { min, max }: { min: number; max: number }): boolean {
  const number = Number(value);
  return number < min || number > max;
}

/**
 * An absent payFreq is skipped here because requiredOfEmployee already reports it; otherwise one
 * gap would give two errors.
 */
function codeErrors({ payment, starter }: Answers): string[] {
  const codes = FPS_VALIDATION_RULES.enumerations;
  const { payFreq, hoursWorked } = answersIn(payment);
  const { startDec } = answersIn(starter);
  // The parameter is widened to unknown[] because `includes` on a list of literals accepts only
  // those literals as its argument in TypeScript.
  const isNone = (value: unknown, known: readonly unknown[]) => !known.includes(value);
  // Numeric hours are converted to their band in the XML.
  const isBand = typeof hoursWorked === "string";
  // Hours are tested by type and not by truthiness, so empty text is reported as an unknown band,
  // while 37.5 and an absent value are passed over.
  return textsOf([
    [payFreq && isNone(payFreq, codes.payFreq), `Geçersiz PayFreq değeri: ${textOf(payFreq)}`],
    [startDec && isNone(startDec, codes.startDec), `Geçersiz StartDec değeri: ${textOf(startDec)}`],
    [
      isBand && isNone(hoursWorked, codes.hoursWorked),
      `Geçersiz HoursWorked değeri: ${textOf(hoursWorked)}`,
    ],
  ]);
}

/**
 * Both fields are optional here, and an empty one is skipped. The date pattern looks at the shape
 * of digits and hyphens, not at the calendar.
 */
function formErrors({ nino, birthDate }: Answers): string[] {
  const forms = FPS_VALIDATION_RULES.patterns;
  // The patterns need text, and hand-written JSON may hold a number here.
  const [number, born] = [textOf(nino), textOf(birthDate)];
  return textsOf([
    [nino && !forms.nino.test(number), `Geçersiz NINO formatı: ${number}`],
    [birthDate && !forms.date.test(born), `Geçersiz doğum tarihi formatı: ${born}`],
  ]);
}

/**
 * An absent taxablePay isn't outside the range, so it is reported once, as missing. An absent
 * periodsCovered passes too, but null is read as 0 and gives an error.
 */
function rangeErrors({ payment }: Answers): string[] {
  const { monetary, periodsCovered: periods } = FPS_VALIDATION_RULES.constraints;
  const { taxablePay, periodsCovered } = answersIn(payment);
  return textsOf([
    [isOutside(taxablePay, monetary), "TaxablePay değeri sınırlar dışında"],
    [isOutside(periodsCovered, periods), "PeriodsCovered değeri sınırlar dışında"],
  ]);
}

/** Findings are ordered by kind, then by employee. */
export function validateFPSData(data: object): FpsDataCheck {
  const { employerData, employeeData, paymentData } = answersIn(data);
  const { required, patterns } = FPS_VALIDATION_RULES;
  // A missing list and one that isn't an array both end up empty, and so give the error that at
  // least one employee is needed.
  const employees = listIn(employeeData);
  // Runs one check over all employees before the next check starts, which is what groups the
  // errors by kind. The position is added here, so the checks themselves don't need to know it.
  const ofEach = (check: (employee: Answers) => string[]): string[] =>
    employees.flatMap((employee, index) =>
      check(employee).map((text) => `Employee ${index + 1}: ${text}`),
    );
  // Read apart from the section check, which only sees whether the number is there. "12" passes
  // that check and fails the pattern.
  const officeNo = answersIn(employerData)["taxOfficeNumber"];
  const errors = [
    ...sectionErrors(employerData, "EmployerData", required.employerData),
    ...(employees.length === 0 ? ["En az bir çalışan gerekli"] : ofEach(requiredOfEmployee)),
    ...sectionErrors(paymentData, "PaymentData", required.paymentData),
    ...ofEach(codeErrors),
    ...ofEach(formErrors),
    ...textsOf([
      [officeNo && !patterns.officeNo.test(textOf(officeNo)), "Geçersiz TaxOfficeNumber formatı"],
    ]),
    ...ofEach(rangeErrors),
  ];
  // Doesn't use ofEach, because a car's text needs the employee's and the car's positions in one
  // prefix.
  const warnings = employees.flatMap((employee, index) => [
    ...loanWarnings(employee).map((text) => `Employee ${index + 1}: ${text}`),
    ...incompleteCars(employee).map(
      (car) => `Employee ${index + 1}, Car ${car}: Eksik car benefit bilgileri`,
    ),
  ]);
  return { isValid: errors.length === 0, errors, warnings };
}
