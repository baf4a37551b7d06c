/** Messages for a payment refused because of its benefits. Each names the employee. */
import type { Refusal } from "@quorvex/contracts/refusal";
import { naming, quotable, type Texts } from "../rti/fieldText.ts";
import type { BenefitProblem } from "./benefitsForPayroll.ts";
import type { BikProblem, MissingCarItem } from "./bikChecks.ts";
import { benefitLabels } from "./recordRefusals.ts";

/**
 * Keyed by every MissingCarItem, so a new item does not compile until it has both a Turkish and an
 * English name.
 */
const CAR_ITEMS: Readonly<Record<MissingCarItem, Texts>> = {
  make: { tr: "marka ve model", en: "make and model" },
  firstRegd: { tr: "ilk tescil tarihi", en: "date of first registration" },
  id: { tr: "kimlik", en: "identifier" },
  availFrom: { tr: "kullanımın ilk günü", en: "first day available" },
  price: { tr: "liste fiyatı", en: "list price" },
  co2: { tr: "CO2 (g/km)", en: "CO2 (g/km)" },
  availTo: { tr: "kullanımın son günü", en: "last day available" },
};

/**
 * Turns each error code of a company car or van into one sentence in both languages. The switch
 * has no default: the return type excludes undefined, so under strict null checks a new code
 * without a case is a compile error.
 */
function bikTexts(problem: BikProblem): Texts {
  switch (problem.error) {
    case "BIK_CAR_INCOMPLETE": {
      // The reason of this problem is itself the key of the missing item, so "co2" ends the
      // English text with "CO2 (g/km)."
      const item = CAR_ITEMS[problem.reason];
      const car = quotable(problem.car);
      return {
        tr: `şirket aracının (${car}) kaydında eksik ya da geçersiz: ${item.tr}.`,
        en: `missing or not valid in the record of the company car (${car}): ${item.en}.`,
      };
    }
    case "BIK_CAR_UNSUPPORTED": {
      const car = quotable(problem.car);
      return {
        tr: `31/12/1997 veya öncesinde tescilli şirket aracı (${car}) bordroda vergilendirilemiyor.`,
        en: `a company car first registered on or before 31/12/1997 (${car}) cannot be payrolled.`,
      };
    }
    case "BIK_CARS_TOO_MANY":
      return {
        tr: `vergi yılında ${problem.count} şirket aracı var; FPS en çok 15 araç alır.`,
        en: `there are ${problem.count} company cars in the tax year; the FPS takes at most 15.`,
      };
    case "BIK_VAN_INCOMPLETE": {
      const van = quotable(problem.car);
      return {
        tr: `pasif şirket vanının (${van}) kullanım bitiş tarihi eksik.`,
        en: `the inactive company van (${van}) has no last day available.`,
      };
    }
  }
}

/**
 * Joins the field and reason labels that the record form's messages also use, so both places give
 * a fault the same name. A missing amount ends the English text with "amount missing."
 */
function benefitTexts(problem: BenefitProblem): Texts {
  const category = quotable(problem.category);
  const [field, reason] = benefitLabels(problem);
  return {
    tr: `yan hak kaydı (${category}) geçersiz: ${field.tr} ${reason.tr}.`,
    en: `the benefit record (${category}) is not valid: ${field.en} ${reason.en}.`,
  };
}

/**
 * The code goes beside the texts so that callers can tell the refusals apart without reading the
 * sentences. The texts leave the name out, since naming receives it separately.
 */
export function bikRefusal(employeeName: string, problem: BikProblem): Refusal {
  return naming(employeeName, { code: problem.error, ...bikTexts(problem) });
}

export function benefitRefusal(employeeName: string, problem: BenefitProblem): Refusal {
  return naming(employeeName, { code: problem.error, ...benefitTexts(problem) });
}
