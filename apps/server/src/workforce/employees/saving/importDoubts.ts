/** Values of an import file that can be stored, but were probably meant otherwise. The preview asks about them. */
import type { ImportProblem } from "@quorvex/contracts/api/employees";
import type { Day } from "@quorvex/contracts/payPeriod";
import { derivedAtFirstPayroll } from "@quorvex/rules/employment/newStarter";
import { isCodeOfRule } from "@quorvex/rules/employment/starterSetup";
import type { Answers } from "@quorvex/rules/employment/typedAnswers";
import { minimumAbove } from "@quorvex/rules/hours/minimumWage";
import { ageOn } from "@quorvex/rules/ni/niLetters";
import { DEFAULT_EMPLOYEE_RATE, DEFAULT_EMPLOYER_RATE } from "@quorvex/rules/pensions/pensionRates";
import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";
import { inBothLanguages } from "@quorvex/rules/rti/fieldText";
import { bandForWeeklyHours } from "@quorvex/rules/rti/hoursBand";
import { nmwBlocks } from "@quorvex/rules/taxYear/taxYearConfig";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import type { EmployeeRecord } from "../../../records/workforce/employees.ts";
import { isBlank } from "../input/employeeInput.ts";

/** A salary below this is more often the pay of one month. */
const LOWEST_USUAL_SALARY = 6_000;
/** For 30 hours a week or more, which at any minimum wage give more than this. */
const LOWEST_FULL_TIME_SALARY = 12_000;
const FULL_TIME_BAND = "D";
const FULL_WEEK = 40;
/** A salary above this is more often that of a year, taken for a month's or a week's. */
const HIGHEST_USUAL_SALARY = 150_000;
/** A rate above this is more often the pay of a day, a week or a year. */
const HIGHEST_USUAL_RATE = 50;
/** Contributions in percent of the pay. Below are fractions (0.05 for 5%), and above are amounts in pounds. */
const USUAL_PENSION_RATES = { least: 0.5, most: 30 };
/** Children may work part-time from this age: https://www.gov.uk/child-employment */
const LOWEST_USUAL_AGE = 13;

const PAY_UNLIKELY = {
  fixedSalary: {
    tr: "Bu, bütün bir yılın maaşı mı? Bir ayın maaşıysa yıllık tutarı girin.",
    en: "Is this the pay of a whole year? If it is for one month, enter the annual salary.",
  },
  hourlyPrice: {
    tr: "Bu, bir saatin ücreti mi? Daha uzun bir sürenin ücretiyse buradan silin ve yıllık maaşı girin.",
    en: "Is this the pay of one hour? If it is for a longer time, delete it here and enter the annual salary.",
  },
  salaryType: {
    tr: "Hem maaş hem saat ücreti var. Ücret türü seçilmezse maaş ödenir.",
    en: "There is a salary and an hourly rate. Without a pay type the salary is paid.",
  },
};

const SALARY_HIGH = {
  tr: "Bu, bir yılın maaşı mı? Yıllık tutar, bir ayın ya da bir haftanın tutarı sanılmış olabilir.",
  en: "Is this the pay of one year? A yearly amount may have been taken for that of a month or a week.",
};

const PENSION_RATE_UNLIKELY = {
  tr: "Bu, ücretin yüzdesi mi? %5 için 5 yazın.",
  en: "Is this a percentage of the pay? For 5%, enter 5.",
};

/** A file with one rate may mean that of the employee and the employer together. */
const rateOfBoth = (rate: number) => ({
  tr: `Çalışan tek başına %${rate} mi ödüyor? Dosyada işverenin oranı yok; işveren ayrıca %${DEFAULT_EMPLOYER_RATE} öder.`,
  en: `Does the employee alone pay ${rate}%? The file has no rate for the employer, who pays ${DEFAULT_EMPLOYER_RATE}% as well.`,
});

const BIRTHDAY_UNLIKELY = {
  tr: "Bu tarihe göre çalışan 13 yaşından küçük. Yıl doğru mu?",
  en: "By this date the employee is under 13. Is the year right?",
};

/** True for a salary that is the rate for a usual week of the record's band. */
function isSamePay(salary: number, rate: number, band: string | null | undefined): boolean {
  const weeklyHours = Math.round((salary / 52 / rate) * 10) / 10;
  return weeklyHours <= FULL_WEEK && bandForWeeklyHours(weeklyHours) === band;
}

function payDoubts({
  salaryType,
  fixedSalary = 0,
  hourlyPrice = 0,
  hoursBand,
}: EmployeeRecord): ImportProblem[] {
  const isHourly = salaryType === "hourly";
  if (!isHourly && fixedSalary > HIGHEST_USUAL_SALARY) {
    const message = inBothLanguages(SALARY_HIGH);
    return [{ code: "PAY_UNLIKELY", field: "fixedSalary", message }];
  }
  const lowest = hoursBand === FULL_TIME_BAND ? LOWEST_FULL_TIME_SALARY : LOWEST_USUAL_SALARY;
  const field =
    (!isHourly && fixedSalary > 0 && fixedSalary < lowest && "fixedSalary") ||
    (isHourly && hourlyPrice > HIGHEST_USUAL_RATE && "hourlyPrice") ||
    (!salaryType &&
      fixedSalary > 0 &&
      hourlyPrice > 0 &&
      !isSamePay(fixedSalary, hourlyPrice, hoursBand) &&
      "salaryType");
  if (!field) return [];
  return [{ code: "PAY_UNLIKELY", field, message: inBothLanguages(PAY_UNLIKELY[field]) }];
}

/** In place of the data check's warning, because the file doesn't say who is an apprentice. */
function minimumWageDoubts(employee: EmployeeRecord, today: Day): ImportProblem[] {
  const minimum = minimumAbove(employee, nmwBlocks(currentRates()), today);
  if (!minimum) return [];
  const rate = `£${minimum.rate.toFixed(2)}`;
  const message = inBothLanguages({
    tr: `Saatlik ${rate} asgari ücretin altında. 19 yaşından küçük ya da ilk yılında olan bir çıraksa, içe aktardıktan sonra kaydına “Çıraklık başlangıcı” tarihini girin.`,
    en: `Below the minimum wage of ${rate} an hour. If this is an apprentice under 19 or in the first year, enter “Apprenticeship began” in the employee's record after the import.`,
  });
  return [{ code: "BELOW_NMW", field: "hourlyPrice", message }];
}

function pensionDoubts(employee: EmployeeRecord, { employerRate }: Answers): ImportProblem[] {
  if (employee.workplacePension !== "opt-in") return [];
  const { least, most } = USUAL_PENSION_RATES;
  const message = inBothLanguages(PENSION_RATE_UNLIKELY);
  const unlikely = (["employeeRate", "employerRate"] as const)
    .filter((field) => {
      const rate = employee[field] ?? 0;
      return rate !== 0 && (rate < least || rate > most);
    })
    .map((field) => ({ code: "PENSION_RATE_UNLIKELY", field, message }));
  const { employeeRate = 0 } = employee;
  const mayBeBoth =
    isBlank(employerRate) && employeeRate >= DEFAULT_EMPLOYEE_RATE + DEFAULT_EMPLOYER_RATE;
  if (unlikely.length > 0 || !mayBeBoth) return unlikely;
  const ofBoth = inBothLanguages(rateOfBoth(employeeRate));
  return [{ code: "PENSION_RATE_UNLIKELY", field: "employeeRate", message: ofBoth }];
}

function birthdayDoubts({ dateOfBirth }: EmployeeRecord, today: Day): ImportProblem[] {
  const age = ageOn(dateOfBirth, today);
  if (age === null || age >= LOWEST_USUAL_AGE) return [];
  const message = inBothLanguages(BIRTHDAY_UNLIKELY);
  return [{ code: "BIRTHDAY_UNLIKELY", field: "dateOfBirth", message }];
}

/** Many offices write 1257L for everybody. As in the employee's form, only the user knows whether a code comes from HMRC. */
function taxCodeDoubts(employee: EmployeeRecord, today: Day): ImportProblem[] {
  const code = normaliseTaxCode(employee.taxCode);
  const rule = derivedAtFirstPayroll(employee, today);
  if (!rule || !code.ok) return [];
  const { basisNonCumulative } = employee;
  // No statement says whether somebody lives in Scotland or Wales. At the basic rate, a starter pays the same on either basis.
  const isBasicRate = code.fpsCode === "BR" && rule.taxCode === "BR";
  if (isBasicRate || isCodeOfRule(rule, { taxCode: code.fpsCode, basisNonCumulative })) return [];
  const [right, taken] = [rule, { taxCode: code.code, basisNonCumulative }].map((one) =>
    one.basisNonCumulative ? `${one.taxCode} W1/M1` : one.taxCode,
  );
  const statement = employee.starterType?.declaration;
  const message = inBothLanguages({
    tr: `${statement} beyanı ${right} kodunu verir, ama ${taken} alınıyor. ${taken} kodunu yalnızca HMRC'den ya da bir P45'ten geldiyse bırakın.`,
    en: `Statement ${statement} gives ${right}, but ${taken} is taken. Keep ${taken} only if it comes from HMRC or a P45.`,
  });
  return [{ code: "STARTER_TAX_CODE", field: "taxCode", message }];
}

/** `payload` is what the file says of the employee. */
export function importDoubts(
  employee: EmployeeRecord,
  payload: Answers,
  today: Day,
): ImportProblem[] {
  return [
    ...payDoubts(employee),
    ...minimumWageDoubts(employee, today),
    ...pensionDoubts(employee, payload),
    ...birthdayDoubts(employee, today),
    ...taxCodeDoubts(employee, today),
  ];
}
