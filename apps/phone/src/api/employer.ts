/*
 * Turns the employer routes of the mobile API into functions for one company link. Reads and
 * simple writes go straight to `call`. Changes that need the password and a code come back from
 * `confirmed` as an object, and nothing is sent until its `send` gets a step-up token. Each write
 * states how a lost answer is dealt with: by sending again, by sending with the same id, or by an
 * `ask` that looks in the contact list for the result.
 */
import { mobileEmployerApi as api } from "@quorvex/contracts/api/mobile/employer";
import type { UploadRequest } from "@quorvex/contracts/api/mobile/shared";
import type { BodyOf, QueryOf } from "@quorvex/contracts/api/route";
import { call, confirmed, unlessGone } from "./client";

export const getHome = (linkId: string) => call(api.getHome, { params: { linkId } });

/** `taxYear` is the start year; every year by default. */
export const getPayruns = (linkId: string, taxYear?: number | string) =>
  call(api.getPayruns, { params: { linkId }, query: { taxYear } });
export const getPayrun = (linkId: string, batchId: string) =>
  call(api.getPayrun, { params: { linkId, batchId } });
export const downloadPayrun = (linkId: string, batchId: string) =>
  call(api.downloadPayrun, { params: { linkId, batchId }, ifLost: "changesNothing" });
export const getPayments = (linkId: string, taxYear?: number | string) =>
  call(api.getPayments, { params: { linkId }, query: { taxYear } });
/**
 * Both parts are made strings because they go into the path, unlike the tax year of `getPayments`,
 * which is a query value.
 */
export const getPaymentMonth = (linkId: string, taxYear: number | string, month: number | string) =>
  call(api.getPaymentMonth, { params: { linkId, taxYear: String(taxYear), month: String(month) } });

export const getEmployees = (linkId: string, filter: QueryOf<typeof api.getEmployees> = {}) =>
  call(api.getEmployees, { params: { linkId }, query: filter });
export const getEmployee = (linkId: string, employeeId: string) =>
  call(api.getEmployee, { params: { linkId, employeeId } });
export const getEmployeeHours = (linkId: string, employeeId: string) =>
  call(api.getEmployeeHours, { params: { linkId, employeeId } });
/**
 * The entry carries its own client id. A repeat has to reuse that entry unchanged, so that the
 * same hours count once.
 */
export const saveEmployeeHours = (
  linkId: string,
  employeeId: string,
  entry: BodyOf<typeof api.saveEmployeeHours>,
) =>
  call(api.saveEmployeeHours, {
    params: { linkId, employeeId },
    body: entry,
    ifLost: "sendSameId",
  });
export const getEmployeePayslip = (linkId: string, employeeId: string, pubId: string) =>
  call(api.getEmployeePayslip, { params: { linkId, employeeId, pubId } });
export const previewEmployeePayslip = (linkId: string, employeeId: string, pubId: string) =>
  call(api.previewEmployeePayslip, {
    params: { linkId, employeeId, pubId },
    ifLost: "changesNothing",
  });
export const downloadEmployeePayslip = (linkId: string, employeeId: string, pubId: string) =>
  call(api.downloadEmployeePayslip, {
    params: { linkId, employeeId, pubId },
    ifLost: "changesNothing",
  });

export const getFiles = (linkId: string, folderId?: string) =>
  call(api.getFiles, { params: { linkId }, query: { folderId } });
export const getFileUrl = (linkId: string, id: string) =>
  call(api.getFileUrl, { params: { linkId, id } });
/**
 * A lost answer leaves a prepared upload that nothing refers to, so the next try can simply
 * prepare another one.
 */
export const presignFile = (linkId: string, file: UploadRequest) =>
  call(api.presignFile, { params: { linkId }, body: file, ifLost: "changesNothing" });
/**
 * The path names the file, so a repeat completes the same upload and doesn't add a second.
 */
export const completeFile = (linkId: string, fileId: string) =>
  call(api.completeFile, { params: { linkId, fileId }, ifLost: "sendAgain" });

export const getContacts = (linkId: string) => call(api.getContacts, { params: { linkId } });
/** A second invitation to the same address replaces the first. */
export const inviteViewer = (linkId: string, invite: BodyOf<typeof api.inviteViewer>) =>
  confirmed("contact_invite", api.inviteViewer, {
    params: { linkId },
    body: invite,
    ifLost: "sendAgain",
  });
/**
 * `contactId` is the `linkId` of an item in the contact list, and it goes into the route as `id`.
 */
export const setContactPermissions = (
  linkId: string,
  contactId: string,
  change: BodyOf<typeof api.setContactPermissions>,
) =>
  confirmed("permissions", api.setContactPermissions, {
    params: { linkId, id: contactId },
    body: change,
    ifLost: {
      // Resolves with what the lost answer would have held if the list already shows the change,
      // and with null if it doesn't.
      async ask() {
        const { items } = await getContacts(linkId);
        const contact = items.find((item) => item.linkId === contactId);
        // The defaults let the comparison run for a contact that isn't in the list; the check of
        // `contact` below then gives null.
        const { permissions = [], permissionsVersion = 0 } = contact ?? {};
        // Compares without regard to order. Stored [a, b] and wanted [b, a] unite to 2, so they
        // match. With [a, c] wanted the union is 3, which differs from 2. With just [a] wanted the
        // union is still 2, and the comparison of lengths below tells them apart.
        const isSame = new Set([...permissions, ...change.permissions]).size === permissions.length;
        return contact && isSame && permissions.length === change.permissions.length
          ? { permissions, permissionsVersion }
          : null;
      },
    },
  });
/**
 * Two ways to learn that the contact is gone: `ask` after a lost answer, and a 404, which
 * `unlessGone` counts as success.
 */
export const removeContact = (linkId: string, contactId: string) =>
  unlessGone(
    call(api.removeContact, {
      params: { linkId, id: contactId },
      ifLost: {
        async ask() {
          const { items } = await getContacts(linkId);
          // An empty list counts as removed too, since `every` is true for it. The empty object
          // means that the removal has arrived, null that it hasn't.
          return items.every((item) => item.linkId !== contactId) ? {} : null;
        },
      },
    }),
  );
/** Sent again after a lost answer, because the list doesn't tell whether the person has accepted meanwhile. */
export const takeBackInvitation = (linkId: string, inviteId: string) =>
  unlessGone(call(api.removeContact, { params: { linkId, id: inviteId }, ifLost: "sendAgain" }));
export const getMyPermissions = (linkId: string) =>
  call(api.getMyPermissions, { params: { linkId } });
