import { employeePensionsApi } from "@quorvex/contracts/api/employeePensions";
import { type EmployeeListQuery, employeesApi } from "@quorvex/contracts/api/employees";
import { payrollIdsApi } from "@quorvex/contracts/api/payrollIds";
import { statutoryPayApi } from "@quorvex/contracts/api/statutoryPay";
import { taxFormsApi } from "@quorvex/contracts/api/taxForms";
import { vehiclesApi } from "@quorvex/contracts/api/vehicles";
import type { LinkChannel } from "@quorvex/contracts/publicLink";
import { allEmployeePages } from "../allEmployeePages.ts";
import { call, LONG_CALL } from "../client.ts";
import { type InputOf, operation, service, withField } from "../service.ts";

const PAGE_SIZE = 1000;

type Filter = Omit<EmployeeListQuery, "page" | "limit">;

export const employeesAPI = {
  ...service({
    getAll: employeesApi.list,
    getById: employeesApi.get,
    getForPayRun: employeesApi.forPayRun,
    create: employeesApi.create,
    update: employeesApi.update,
    delete: employeesApi.remove,
    approveDeleteRequest: employeesApi.approveRemoval,
    rejectDeleteRequest: employeesApi.rejectRemoval,
    restore: employeesApi.restore,
    markAsLeaver: employeesApi.markLeaver,
    cancelLeaver: employeesApi.cancelLeaver,
    changePayFrequency: employeesApi.changePayFrequency,

    getNextPayrollId: payrollIdsApi.next,
    getPayrollIdState: payrollIdsApi.state,
    changePayrollId: payrollIdsApi.change,
    confirmPayrollIdNotReceived: payrollIdsApi.confirmNotReceived,

    updateStatutoryMaternityPay: statutoryPayApi.maternity,
    updateStatutoryAdoptionPay: statutoryPayApi.adoption,
    updateStatutoryPaternityPay: statutoryPayApi.paternity,
    updateStatutoryNeonatalCarePay: statutoryPayApi.neonatalCare,
    updateStatutoryParentalBereavementPay: statutoryPayApi.bereavement,
    updateStatutorySickPay: statutoryPayApi.sickPay,
    updatePartnerDetails: statutoryPayApi.sharedParental,
    killProgress: statutoryPayApi.end,

    updatePensionSettings: employeePensionsApi.setSettings,
    updateAutoPensionPaid: employeePensionsApi.setAutoPaid,
    updateTrivialCommutationPayments: employeePensionsApi.changeLumpSums,
    updateFlexiblePensionPayments: employeePensionsApi.changeFlexiblePayments,
    getDirectorSettings: employeePensionsApi.directors,
    updateDirectorSettings: employeePensionsApi.setDirector,
    updateCarBenefits: vehiclesApi.saveCar,
    updateCompanyVans: vehiclesApi.saveVans,
  }),
  /** Every employee of the company, however many pages that takes. */
  getByCompany: (companyId: string, filter: Filter = {}) =>
    allEmployeePages(
      (page) =>
        call(employeesApi.ofCompany, { params: { companyId }, query: { ...filter, ...page } }),
      PAGE_SIZE,
    ),
  bulkImport: operation(employeesApi.bulkImport, LONG_CALL),
  previewImport: operation(employeesApi.previewImport, LONG_CALL),
  planPayFrequency: withField(employeesApi.planPayFrequency, "to"),
  /** Answers the prepared record without saving it. */
  previewStatutorySickPay: (id: string, body: InputOf<typeof statutoryPayApi.sickPay>) =>
    call(statutoryPayApi.sickPay, { params: { id }, query: { preview: "1" }, body }),
  setNiAggregationOff: (id: string, notPracticable: boolean, reason?: string) =>
    call(employeesApi.setNiAggregation, { params: { id }, body: { notPracticable, reason } }),

  generateP45: withField(taxFormsApi.generateP45, "channel"),
  downloadP45Pdf: operation(taxFormsApi.downloadP45Pdf, LONG_CALL),
  getP60Data: withField(taxFormsApi.getP60Data, "taxYear"),
  generateP60: (id: string, taxYear: number, channel?: LinkChannel) =>
    call(taxFormsApi.generateP60, { params: { id }, body: { taxYear, channel } }),
  downloadP60Pdf: withField(taxFormsApi.downloadP60Pdf, "taxYear", LONG_CALL),
};
