/*
 * Loads a page of companies, and creates, updates and deletes single ones, keeping the loaded page
 * and one current company in step with the answers. The actions unwrap the server's envelope, so
 * the reducers receive a plain company, an id or a page. All four share a single `loading` flag
 * and a single `error`; the list request also records its status and code separately.
 */
import type {
  companiesApi,
  CompanyInput,
  CompanyListQuery,
  CompanyRow,
} from "@quorvex/contracts/api/companies";
import type { Json } from "@quorvex/contracts/api/route";
import type { Company } from "@quorvex/contracts/company";
import { createSlice, type PayloadAction } from "@reduxjs/toolkit";
import type { Answer } from "../../api/client.ts";
import type { Failure } from "../../api/failure.ts";
import { companiesAPI } from "../../api/services/companies.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { tracking } from "../dataSlice.ts";
import { dataOf, findById, removeWith, replaceById, withoutId } from "../lists.ts";

/**
 * Callers may pass nothing at all: that asks for page 1 with 10 active companies and no search
 * text.
 */
export const fetchCompanies = readAction(
  "companies/fetchCompanies",
  "slices.companies.fetchFailed",
  async ({
    page = 1,
    limit = 10,
    search = "",
    companyType,
    status = "active",
  }: CompanyListQuery | undefined = {}) => {
    const { data, pagination } = await companiesAPI.getAll({
      page,
      limit,
      search,
      companyType,
      status,
    });
    // The keys must match the slice's field names, because the reducer merges this object straight
    // into the state.
    return { companies: data, pagination };
  },
);
export const createCompany = asyncAction(
  "companies/createCompany",
  "slices.companies.createFailed",
  (form: CompanyInput) => dataOf(companiesAPI.create(form)),
);
export const updateCompany = asyncAction(
  "companies/updateCompany",
  "slices.companies.updateFailed",
  ({ id, data }: { id: string; data: CompanyInput }) => dataOf(companiesAPI.update(id, data)),
);
export const deleteCompany = asyncAction(
  "companies/deleteCompany",
  "slices.companies.deleteFailed",
  removeWith(companiesAPI.delete),
);

const initialState = {
  companies: [] as Json<CompanyRow>[],
  currentCompany: null as Json<Company> | null,
  pagination: {} as Partial<Answer<typeof companiesApi.list>["pagination"]>,
  loading: false,
  error: null as Failure | null,
  /** Of the last list request only. */
  errorStatusCode: null as number | null,
  errorCode: null as string | null,
};

const CODES_BY_STATUS: Partial<Record<number, string>> = {
  401: "UNAUTHORIZED",
  429: "RATE_LIMITED",
};

export const companiesSlice = createSlice({
  name: "companies",
  initialState,
  reducers: {
    setCurrentCompany(state, { payload }: PayloadAction<Json<Company> | null>) {
      state.currentCompany = payload;
    },
  },
  extraReducers: tracking(initialState, (track) => {
    track(fetchCompanies, "loading", {
      // Tracking resets only `error` at the start, so these two are cleared here.
      started: (state) => Object.assign(state, { errorStatusCode: null, errorCode: null }),
      done: (state, page) => Object.assign(state, page),
      failed(state, { statusCode, code }) {
        // A failure without an HTTP status carries 0, which is stored as null. The failure's own
        // code wins over the table: a 429 without a code gives "RATE_LIMITED", a 500 without one
        // gives null.
        state.errorStatusCode = statusCode || null;
        state.errorCode = code ?? CODES_BY_STATUS[statusCode] ?? null;
      },
    });
    track(createCompany, "loading", (state, company) => {
      // Removing the id first avoids a duplicate if the list already holds the company. It then
      // goes last, with empty values for the fields that only list rows have.
      state.companies = [
        ...withoutId(state.companies, company._id),
        { ...company, employeeSize: 0, directorNames: [] },
      ];
    });
    track(updateCompany, "loading", (state, company) => {
      // The answer lacks the two fields that only the list computes.
      const { employeeSize = 0, directorNames = [] } = findById(state.companies, company._id) ?? {};
      // Does nothing if the company isn't on the loaded page, so the fallback values never reach
      // the list in that case. The current company is still updated below.
      replaceById(state.companies, { ...company, employeeSize, directorNames });
      if (state.currentCompany?._id === company._id) state.currentCompany = company;
    });
    track(deleteCompany, "loading", (state, id) => {
      state.companies = withoutId(state.companies, id);
      if (state.currentCompany?._id === id) state.currentCompany = null;
    });
  }),
});

export const { setCurrentCompany } = companiesSlice.actions;
