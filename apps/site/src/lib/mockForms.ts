/** Made-up records for the preview pages. */
import type { P45Data } from "@quorvex/contracts/p45";
import type { P60Data } from "@quorvex/contracts/p60";
import type { P45Part3Extra } from "./pForms.ts";

const EMPLOYER = {
  name: "Example Catering Ltd",
  addressLines: ["Unit 4, Canal Wharf", "Holbeck", "Leeds"],
  postcode: "LS11 5PS",
};
const HOME = { addressLines: ["Flat 2", "18 Orchard Street", "Leeds"], postcode: "LS6 2AB" };

export const MOCK_P45: P45Data = {
  identifier: "Quorvex",
  employerPayeRef: { office: "123", reference: "AB45678" },
  niNumber: "QQ123456C",
  title: "MS",
  surname: "Whitfield",
  firstNames: "Hannah Louise",
  leavingDate: "2026-10-30",
  studentLoanContinue: true,
  taxCode: "1257L",
  weekMonth1: false,
  lastEntries: {
    periodType: "month",
    periodNumber: 7,
    totalPayToDate: 21_000,
    totalTaxToDate: 2732.6,
  },
  thisEmployment: { totalPay: 15_000, totalTax: 1952.2 },
  worksNumber: "A17",
  department: "Kitchen",
  gender: "F",
  dateOfBirth: "1992-03-27",
  employeeAddressLines: HOME.addressLines,
  employeePostcode: HOME.postcode,
  employer: EMPLOYER,
  certificationDate: "2026-10-30T10:00:00.000Z",
};

export const MOCK_P45_PART3: P45Part3Extra = {
  newEmployerPayeRef: { office: "456", reference: "CD98765" },
  startDate: "2026-11-09",
  worksNumber: "2041",
  department: "Events",
  notPaidBeforeApril5: true,
  taxCodeInUse: "1250L",
  taxCodeWeekMonth1: true,
  taxFigureDiffers: 2740.8,
  jobTitle: "Head chef",
  newEmployer: {
    name: "Sample Hotels Ltd",
    addressLines: ["1 Station Parade", "Harrogate"],
    postcode: "HG1 1UF",
  },
  declarationDate: "2026-11-09",
};

export const MOCK_P60: P60Data = {
  taxYearTo: "5 April 2026",
  employerPayeRef: "123/AB45678",
  isEP60: true,
  identifier: "Quorvex",
  employee: {
    surname: "Whitfield",
    forenames: "Hannah Louise",
    niNumber: "QQ123456C",
    payrollNumber: "A17",
  },
  toEmployee: { name: "Hannah Louise Whitfield", ...HOME },
  pay: {
    previousPay: 6000,
    previousTax: 780.4,
    thisPay: 30_000,
    thisTax: 3903.8,
    totalPay: 36_000,
    totalTax: 4684.2,
    taxRefundMarker: false,
    finalTaxCode: "1257L",
    weekMonth1: true,
  },
  nic: [
    { letter: "A", lel: 3794, lelToPt: 3542, ptToUel: 14_130, employeeContributions: 1130.4 },
    { letter: "M", lel: 1626, lelToPt: 1518, ptToUel: 5390, employeeContributions: 431.2 },
  ],
  statutory: {
    maternity: 2246.16,
    paternity: 374.36,
    sharedParental: 748.72,
    adoption: 561.54,
    parentalBereavement: 374.36,
    neonatalCare: 187.18,
  },
  loans: { studentLoan: 523, postgraduateLoan: 750 },
  employer: EMPLOYER,
};
