import { mainTarget } from "../../../test/sweep/mainTarget.ts";
import { sweepLongTexts } from "../../../test/sweep/sweep.ts";

const WHOLE_PAGE = "a whole page, which no list returns";

sweepLongTexts(mainTarget, {
  "documents.create html": WHOLE_PAGE,
  "documents.update html": WHOLE_PAGE,
  "emailTemplates.create body": WHOLE_PAGE,
  "emailTemplates.update body": WHOLE_PAGE,
  "emails.sendDocumentShare body": WHOLE_PAGE,
  "emails.sendFileShare body": WHOLE_PAGE,
  "emails.sendP45Share body": WHOLE_PAGE,
  "emails.sendP60Share body": WHOLE_PAGE,
  "emails.sendPayRunShare body": WHOLE_PAGE,
  "emails.sendPayslipShare body": WHOLE_PAGE,
  "emails.sendPayslipShare payslipHtml": WHOLE_PAGE,
  "payroll.createShareLink payslipHtml": WHOLE_PAGE,
  "payroll.saveShareDoc html": WHOLE_PAGE,
  "payroll.setPayslipHtml items.0.html": WHOLE_PAGE,
});
