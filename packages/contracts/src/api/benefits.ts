/** Employees' benefits and cash allowances. Every `taxYear` is a start year. */
import type { Company } from "../company.ts";
import type { Employee, RecordId } from "../employee.ts";
import type {
  BenefitCategory,
  CompanyBenefitSummary,
  EmployeeBenefit,
  EmployeeBenefitSummary,
} from "../employeeBenefit.ts";
import type { Day } from "../payPeriod.ts";
import type { CreatorName } from "../payRunViews.ts";
import type { RecordPageQuery, RecordPagination } from "../recordPage.ts";
import { route, type Success } from "./route.ts";

/** What is left out takes the category's default. */
export interface BenefitInput extends Partial<
  Pick<
    EmployeeBenefit,
    | "paymentFrequency"
    | "recurrenceType"
    | "description"
    | "isActive"
    | "includeInPayroll"
    | "paidToEmployee"
  >
> {
  category: BenefitCategory;
  /** Pounds, as a number or as typed. */
  amount: number | string;
  effectiveDate: Day;
  endDate?: Day | null;
}

/** Only the company's owner is named; anybody else is null. */
export interface BenefitAuthors {
  createdBy: CreatorName | null;
  updatedBy?: CreatorName | null;
}

export type ListedBenefit = Omit<EmployeeBenefit, keyof BenefitAuthors> & BenefitAuthors;

export interface BenefitDetail extends Omit<ListedBenefit, "employee" | "company"> {
  employee: ({ _id: RecordId } & Pick<Employee, "firstName" | "lastName">) | null;
  company: Pick<Company, "_id" | "companyName"> | null;
}

export interface BenefitListQuery extends RecordPageQuery {
  taxYear?: number;
  category?: BenefitCategory;
  /** Without it, deleted records are listed too. */
  isActive?: boolean;
}

type SavedBenefit = Success<EmployeeBenefit> & { message: string };

export const benefitsApi = {
  list: route("GET", "/api/benefits/employee/:employeeId").typed<{
    query: BenefitListQuery;
    response: Success<{ benefits: ListedBenefit[]; pagination: RecordPagination }>;
  }>(),
  employeeSummary: route("GET", "/api/benefits/employee/:employeeId/summary").typed<{
    query: { taxYear?: number };
    response: Success<EmployeeBenefitSummary>;
  }>(),
  companySummary: route("GET", "/api/benefits/company/:companyId/summary").typed<{
    query: { taxYear?: number };
    response: Success<CompanyBenefitSummary>;
  }>(),
  create: route("POST", "/api/benefits/:employeeId").typed<{
    body: BenefitInput;
    response: SavedBenefit;
  }>(),
  get: route("GET", "/api/benefits/:benefitId").typed<{ response: Success<BenefitDetail> }>(),
  update: route("PUT", "/api/benefits/:benefitId").typed<{
    body: Partial<BenefitInput>;
    response: SavedBenefit;
  }>(),
  remove: route("DELETE", "/api/benefits/:benefitId").typed<{
    body: { reason?: string };
    response: SavedBenefit;
  }>(),
};
