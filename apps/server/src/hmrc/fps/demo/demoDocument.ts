/**
 * A demo FPS: one JSON document whose blocks mirror HMRC's message. Only the fields needed to write the XML
 * are required here; the demo rules report other missing fields.
 */
import { z } from "zod";

const text = z.union([z.string(), z.number()]).nullish();
const flag = z.boolean().nullish();
const pounds = z.number();

const contact = z.object({
  name: z.object({ title: text, forename: text, surname: text }).nullish(),
  email: z.object({ address: text, type: text, preferred: flag }).nullish(),
  telephone: z
    .object({ number: text, extension: text, type: text, mobile: flag, preferred: flag })
    .nullish(),
});

const header = z.object({
  /** Named references, written in their order. */
  keys: z.record(z.string(), text).nullish(),
  periodEnd: text,
  principal: z.object({ contact }).nullish(),
  agent: z
    .object({
      agentId: text,
      company: text,
      address: z.object({ lines: z.array(text), postCode: text, country: text }).nullish(),
      contact: contact.nullish(),
    })
    .nullish(),
  defaultCurrency: text,
  sender: text,
  irMark: text,
});

const car = z.object({
  make: text,
  firstRegd: text,
  co2: text,
  zeroEmissionsMileage: text,
  fuel: text,
  id: text,
  amendment: flag,
  price: pounds,
  availFrom: text,
  cashEquiv: pounds,
  availTo: text,
  freeFuel: z.object({ provided: text, cashEquiv: pounds, withdrawn: text }).nullish(),
});

const payment = z.object({
  payFreq: text,
  pmtDate: text,
  monthNo: text,
  weekNo: text,
  periodsCovered: text,
  hoursWorked: text,
  taxCode: z.object({ value: text, basisNonCumulative: flag, taxRegime: text }).nullish(),
  taxablePay: text,
  cars: z.array(car).nullish(),
  studentLoanRecovered: text,
  postgradLoanRecovered: text,
  taxDeductedOrRefunded: text,
  spbpNIREYTD: text,
  /** An FPS reports neither of these two. */
  nicCompensationOnSPBPNIREYTD: text,
  spbpNIRE: text,
  miscarriageNIRE: flag,
  employeeWorkplacePostcodeNIRE: text,
});

const niBlock = z.object({
  niLetter: text,
  grossEarningsForNICsInPd: pounds,
  grossEarningsForNICsYTD: pounds,
  atLELYTD: pounds,
  lelToPTYTD: pounds,
  ptToUELYTD: pounds,
  totalEmpNICInPd: pounds,
  totalEmpNICYTD: pounds,
  empeeContribnsInPd: pounds,
  empeeContribnsYTD: pounds,
});

const employee = z.object({
  employeeDetails: z
    .object({
      nino: text,
      name: z.object({ title: text, forename: text, surname: text }).nullish(),
      address: z.object({ lines: z.array(text).nullish(), ukPostcode: text }).nullish(),
      birthDate: text,
      gender: text,
    })
    .nullish(),
  employment: z
    .object({
      payId: text,
      starter: z
        .object({ startDate: text, startDec: text, studentLoan: flag, postgradLoan: flag })
        .nullish(),
      figuresToDate: z
        .object({ taxablePay: text, totalTax: text, studentLoansTD: text, postgradLoansTD: text })
        .nullish(),
      payment: payment.nullish(),
      niLettersAndValues: z.array(niBlock).nullish(),
    })
    .nullish(),
});

export const demoDocument = z.object({
  header,
  fullPaymentSubmission: z.object({
    empRefs: z
      .object({ officeNo: text, payeRef: text, aoRef: text, saUTR: text, coTaxRef: text })
      .nullish(),
    relatedTaxYear: text,
    employees: z.array(employee),
    compressedPart: z.object({ type: text, data: text }).nullish(),
    finalSubmission: z
      .object({ becauseSchemeCeased: flag, dateSchemeCeased: text, forYear: flag })
      .nullish(),
  }),
});

export type DemoDocument = z.infer<typeof demoDocument>;
type Header = DemoDocument["header"];
export type DemoAgent = NonNullable<Header["agent"]>;
export type DemoContact = z.infer<typeof contact>;
export type DemoSubmission = DemoDocument["fullPaymentSubmission"];
export type DemoEmployee = z.infer<typeof employee>;
export type DemoPayment = z.infer<typeof payment>;
export type DemoCar = z.infer<typeof car>;
export type DemoNiBlock = z.infer<typeof niBlock>;
