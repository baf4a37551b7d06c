import { benefitsApi } from "@quorvex/contracts/api/benefits";
import { pensionContributionsApi } from "@quorvex/contracts/api/pensionContributions";
import { service, withField, withReason } from "../service.ts";

export const benefitsAPI = {
  ...service({
    create: benefitsApi.create,
    getByEmployee: benefitsApi.list,
    getById: benefitsApi.get,
    update: benefitsApi.update,
    getEmployeeSummary: benefitsApi.employeeSummary,
    getCompanySummary: benefitsApi.companySummary,
  }),
  delete: withReason(benefitsApi.remove),
};

export const pensionContributionsAPI = {
  ...service({
    getEmployeeSummary: pensionContributionsApi.employeeSummary,
    markAsPaid: pensionContributionsApi.markPaid,
    batchPayment: pensionContributionsApi.batchPayment,
    getCompanyDashboard: pensionContributionsApi.dashboard,
    getPendingPayments: pensionContributionsApi.pending,
  }),
  getYTDValues: withField(pensionContributionsApi.yearToDate, "year"),
};
