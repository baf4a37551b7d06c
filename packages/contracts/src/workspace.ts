/** What tasks, calendar events and notes have in common. */
import type { PersonType } from "./account.ts";

export const PRIORITIES = ["low", "medium", "high"] as const;
export type Priority = (typeof PRIORITIES)[number];

/** Stands for the rest of a long text in a list. The record's own route has the whole text. */
export const CUT_MARK = " […]";

/** "company": the record is about a company, or about one of its employees. */
export const TEMPLATES = ["default", "company"] as const;
export type Template = (typeof TEMPLATES)[number];

/** The company and the employee that a record is about. An employee always comes with a company. */
export interface Subject<Id = string> {
  company: Id | null;
  employee: Id | null;
}

export interface CompanyName<Id = string> {
  _id: Id;
  companyName: string;
}

export interface EmployeeName<Id = string> {
  _id: Id;
  firstName: string;
  lastName: string;
}

export interface ExpandedSubject<Id = string> {
  company: CompanyName<Id> | null;
  employee: EmployeeName<Id> | null;
}

/** The person who created a record. The name is a copy, so it outlives the account. */
export interface Owned<Id = string> {
  ownerId: Id;
  ownerType: PersonType;
  ownerName?: string;
}

/** The person who wrote a comment or an event note. Name and e-mail address are copies. */
export interface Authored<Id = string> {
  authorId: Id;
  authorType: PersonType;
  authorName?: string;
  authorEmail?: string;
}

export interface Timestamps<Instant = string> {
  createdAt: Instant;
  updatedAt: Instant;
}

/** The response of a paged list. */
export interface PagedList<Item> {
  success: true;
  data: Item[];
  pagination: { page: number; limit: number; total: number; totalPages: number };
}

/** The route types of a deletion. `reason` goes to the audit log. */
export interface Deletion {
  body: { reason?: string };
  response: { success: true; message: string };
}
