import { PAYSLIP_LABELS_TR } from "@quorvex/rules/payslip/payslipLabelsTr";
import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  payslipModal: {
    labels: PAYSLIP_LABELS_TR,
    missing: "Kayıtlı değil",
    notApplicable: "Uygulanmaz",
    inPounds: "Tutarlar sterlin cinsindendir.",
    pdf: "PDF indir",
    jpg: "Resim indir",
  },
  payrollModal: { downloadDone: "Maaş pusulası indirildi" },
};
