import { companiesApi } from "@quorvex/contracts/api/companies";
import { hmrcPaymentsApi } from "@quorvex/contracts/api/hmrcPayments";
import { payrollIdsApi } from "@quorvex/contracts/api/payrollIds";
import { operation, service, withField, withReason } from "../service.ts";

const setNumbering = operation(payrollIdsApi.setSettings);
type Numbering = Parameters<typeof setNumbering>[1];

export const companiesAPI = {
  ...service({
    getAll: companiesApi.list,
    getById: companiesApi.get,
    create: companiesApi.create,
    update: companiesApi.update,
    updateSchemeCeased: companiesApi.setSchemeCeased,
    resetSchemeCeased: companiesApi.resetSchemeCeased,
    getPensionScheme: companiesApi.pensionScheme,
    getNiAssociation: companiesApi.niAssociation,
    getHmrcPayments: hmrcPaymentsApi.list,
    getPayrollIdDefaults: payrollIdsApi.defaults,
    getPayrollIdSettings: payrollIdsApi.settings,
    resetPayrollIdSettings: payrollIdsApi.resetSettings,
    previewPayrollIds: payrollIdsApi.preview,
    checkPayrollId: payrollIdsApi.check,
    checkPayrollIds: payrollIdsApi.checkBulk,
  }),
  delete: withReason(companiesApi.remove),
  setStatus: withField(companiesApi.setStatus, "status"),
  savePensionScheme: withField(companiesApi.setPensionScheme, "reliefMethod"),
  saveNiAssociation: withField(companiesApi.setNiAssociation, "companyIds"),
  savePayrollIdDefaults: withField(payrollIdsApi.setDefaults, "defaults"),
  savePayrollIdSettings: (
    companyId: string,
    settings: Numbering["settings"],
    nextNumber?: Numbering["nextNumber"],
  ) => setNumbering(companyId, { settings, nextNumber }),
};
