/** The two documents that the demonstration shows. The person and the references are made up. */
import type { DemoDocument, DemoPayment } from "./demoDocument.ts";

/**
 * One object that serves as the principal's name and as the employee's, in both samples. Changing
 * it in place would therefore show in all of them.
 */
const NAME = { title: "Mr", forename: "John", surname: "Sample" };

/**
 * Builds a new document on each call. The items are spread last into the payment, so they add to
 * its fields or override them; nothing outside the payment can vary. The payment is a twelfth of
 * the figures to date: 50,000 / 12 = 4166.67 and 10,000 / 12 = 833.33. The NI totals for the year
 * are four times those of the period: 4 × 4000 = 16,000 and 4 × 480 = 1920.
 */
function sampleWith(items: Partial<DemoPayment>): DemoDocument {
  return {
    header: {
      keys: {
        UTR: "1234567890",
        TaxOfficeNumber: "123",
        TaxOfficeReference: "AB12345678",
      },
      periodEnd: "2025-04-05",
      principal: {
        contact: {
          name: NAME,
          email: { address: "payroll@example.com", type: "work", preferred: true },
          telephone: {
            number: "01134960000",
            extension: "123",
            type: "work",
            mobile: false,
            preferred: true,
          },
        },
      },
      defaultCurrency: "GBP",
      sender: "Company",
      irMark: "DEMO_IRMARK_001",
    },
    fullPaymentSubmission: {
      empRefs: { officeNo: "123", payeRef: "AB12345678", aoRef: "123P0001234567" },
      relatedTaxYear: "25-26",
      employees: [
        {
          employeeDetails: {
            nino: "AB123456C",
            name: NAME,
            address: { lines: ["1 Sample Street", "Leeds"], ukPostcode: "LS1 4AP" },
            birthDate: "1985-06-15",
            gender: "M",
          },
          employment: {
            payId: "EMP001",
            figuresToDate: { taxablePay: 50_000, totalTax: 10_000 },
            payment: {
              payFreq: "M1",
              pmtDate: "2025-04-30",
              monthNo: 4,
              periodsCovered: 1,
              taxCode: { value: "1257L", basisNonCumulative: false, taxRegime: "S" },
              taxablePay: 4166.67,
              taxDeductedOrRefunded: 833.33,
              ...items,
            },
            niLettersAndValues: [
              {
                niLetter: "A",
                grossEarningsForNICsInPd: 4000,
                grossEarningsForNICsYTD: 16_000,
                atLELYTD: 0,
                lelToPTYTD: 0,
                ptToUELYTD: 0,
                totalEmpNICInPd: 480,
                totalEmpNICYTD: 1920,
                empeeContribnsInPd: 480,
                empeeContribnsYTD: 1920,
              },
            ],
          },
        },
      ],
    },
  };
}

/** With a bereavement payment in Northern Ireland. */
export const XML_SAMPLE = sampleWith({
  spbpNIREYTD: 1500,
  nicCompensationOnSPBPNIREYTD: 300,
  spbpNIRE: 500,
  miscarriageNIRE: true,
  employeeWorkplacePostcodeNIRE: "BT1 5GS",
});

/**
 * Has the plain payment only. As spbpNIREYTD is absent, generatePayment writes none of the
 * Northern Ireland elements for it, whereas the 1500 in the other sample switches them on.
 */
export const GOVTALK_SAMPLE = sampleWith({});
