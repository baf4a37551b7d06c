/** The body of a stored FPS or EPS. Values stay text. */
import { all, fieldsAt, first, recordAt, textAt, textsOf } from "./xml.ts";

const EMP_REFS = { officeNo: "OfficeNo", payeRef: "PayeRef", aoRef: "AORef" };
const PERSON = { nino: "NINO", birthDate: "BirthDate", gender: "Gender" };
const FIGURES_TO_DATE = { taxablePay: "TaxablePay", totalTax: "TotalTax" };
const PAYMENT = {
  payFreq: "PayFreq",
  pmtDate: "PmtDate",
  monthNo: "MonthNo",
  taxCode: "TaxCode",
  taxablePay: "TaxablePay",
  payAfterStatDedns: "PayAfterStatDedns",
};
const NI = {
  niLetter: "NIletter",
  totalEmpNICInPd: "TotalEmpNICInPd",
  totalEmpNICYTD: "TotalEmpNICYTD",
};

function empRefsOf(body: Element) {
  return recordAt(body, "EmpRefs", (refs) => fieldsAt(refs, EMP_REFS));
}

function addressOf(person: Element) {
  const lines = all(first(person, "Address"), "Line");
  return {
    line1: lines[0]?.textContent ?? "",
    line2: lines.find((line) => line.parentElement?.children[1] === line)?.textContent ?? "",
    postcode: textAt(person, "UKPostcode"),
  };
}

function fpsEmployee(employee: Element, index: number) {
  const person = first(employee, "EmployeeDetails");
  const names = fieldsAt(first(person, "Name"), { title: "Ttl", forename: "Fore", surname: "Sur" });
  return {
    id: `employee_${index + 1}`,
    type: "employee" as const,
    name: names.forename && names.surname && `${names.forename} ${names.surname}`,
    details: {
      ...names,
      ...fieldsAt(person, PERSON),
      address: person && addressOf(person),
      employment: recordAt(employee, "Employment", (employment) => ({
        payId: textAt(employment, "PayId"),
        ...fieldsAt(first(employment, "Payment"), {
          ...PAYMENT,
          taxDeducted: "TaxDeductedOrRefunded",
        }),
      })),
      figuresToDate: recordAt(employee, "Employment/FiguresToDate", (figures) =>
        fieldsAt(figures, FIGURES_TO_DATE),
      ),
      niDetails: recordAt(employee, "Employment/NIlettersAndValues", (ni) =>
        fieldsAt(ni, {
          ...NI,
          grossEarningsInPd: "GrossEarningsForNICsInPd",
          grossEarningsYTD: "GrossEarningsForNICsYTD",
        }),
      ),
    },
  };
}

export type FpsEmployee = ReturnType<typeof fpsEmployee>;

/** An employee without both names is left out, but keeps their number. */
export function parseEmployeesFromFPS(fps: Element): FpsEmployee[] {
  return all(fps, "Employee")
    .map((employee, index) => fpsEmployee(employee, index))
    .filter(({ name }) => name !== "");
}

export function extractPayrollDataFromFPS(fps: Element) {
  const refs = empRefsOf(fps);
  const year = first(fps, "RelatedTaxYear");
  return [
    ...(refs ? [{ type: "employer_reference" as const, ...refs }] : []),
    ...(year ? [{ type: "tax_year" as const, value: year.textContent }] : []),
  ];
}

function completePerson(person: Element) {
  return {
    ...fieldsAt(person, PERSON),
    name: fieldsAt(first(person, "Name"), { ttl: "Ttl", fore: "Fore", sur: "Sur" }),
    address: {
      lines: textsOf(first(person, "Address"), "Line"),
      ukPostcode: textAt(person, "UKPostcode"),
    },
  };
}

function completeEmployment(employment: Element) {
  return {
    ...fieldsAt(employment, {
      directorsNIC: "DirectorsNIC",
      payId: "PayId",
      payIdChgd: "PayIdChgd/PayrollIdChangedIndicator",
    }),
    starter: fieldsAt(first(employment, "Starter"), {
      startDate: "StartDate",
      startDec: "StartDec",
    }),
    figuresToDate: fieldsAt(first(employment, "FiguresToDate"), FIGURES_TO_DATE),
    payment: fieldsAt(first(employment, "Payment"), {
      ...PAYMENT,
      periodsCovered: "PeriodsCovered",
      hoursWorked: "HoursWorked",
      taxDeductedOrRefunded: "TaxDeductedOrRefunded",
    }),
    niLettersAndValues: fieldsAt(first(employment, "NIlettersAndValues"), {
      ...NI,
      grossEarningsForNICsInPd: "GrossEarningsForNICsInPd",
      grossEarningsForNICsYTD: "GrossEarningsForNICsYTD",
      atLELYTD: "AtLELYTD",
      leltoPTYTD: "LELtoPTYTD",
      pttoUELYTD: "PTtoUELYTD",
      empeeContribnsInPd: "EmpeeContribnsInPd",
      empeeContribnsYTD: "EmpeeContribnsYTD",
    }),
  };
}

export function parseCompleteFPS(fps: Element) {
  return {
    empRefs: empRefsOf(fps) ?? {},
    relatedTaxYear: textAt(fps, "RelatedTaxYear"),
    employees: all(fps, "Employee").map((employee, index) => ({
      id: `employee_${index + 1}`,
      employeeDetails: recordAt(employee, "EmployeeDetails", completePerson) ?? {},
      employment: recordAt(employee, "Employment", completeEmployment) ?? {},
    })),
  };
}

export function parseCompleteEPS(eps: Element) {
  return {
    empRefs: empRefsOf(eps) ?? {},
    ...fieldsAt(eps, { empAllceInd: "EmpAllceInd", relatedTaxYear: "RelatedTaxYear" }),
    deMinimisStateAid:
      recordAt(eps, "DeMinimisStateAid", (aid) => ({ na: textAt(aid, "NA") })) ?? {},
  };
}
