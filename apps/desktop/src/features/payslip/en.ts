import { PAYSLIP_LABELS } from "@quorvex/rules/payslip/payslipLabels";

export const en = {
  payslipModal: {
    labels: PAYSLIP_LABELS,
    missing: "Not recorded",
    notApplicable: "Does not apply",
    inPounds: "Amounts are in pounds.",
    pdf: "Download PDF",
    jpg: "Download image",
  },
  payrollModal: { downloadDone: "Payslip downloaded" },
} as const;
