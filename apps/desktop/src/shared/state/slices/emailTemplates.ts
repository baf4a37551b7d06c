/*
 * Keeps a library of email template summaries, while the single-template requests give whole
 * templates. `summaryOf` turns each whole template into the shape of a list row before it reaches
 * the library functions. The texts of the bodies therefore stay out of the state, and a caller who
 * needs one takes it from the action's own answer.
 */
import type { EmailTemplateInput, emailTemplatesApi } from "@quorvex/contracts/api/emailTemplates";
import type {
  EmailTemplate,
  EmailTemplateCategory,
  EmailTemplateSummary,
} from "@quorvex/contracts/mail";
import { extractVariables } from "@quorvex/rules/mail/variables";
import { createSlice } from "@reduxjs/toolkit";
import type { InputOf } from "../../api/service.ts";
import { emailTemplatesAPI } from "../../api/services/mail.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { tracking } from "../dataSlice.ts";
import { emptyLibrary, takeCreated, takeDeleted, takeList, takeOpened } from "../library.ts";
import { dataOf, removeWith } from "../lists.ts";

const LIST_FAILED = "slices.emailTemplates.listFailed";
const SAVE_FAILED = "slices.emailTemplates.saveFailed";

/**
 * The category is optional, and so is the whole query.
 */
export const fetchEmailTemplates = readAction(
  "emailTemplates/fetchEmailTemplates",
  LIST_FAILED,
  (query?: { category?: EmailTemplateCategory }) => dataOf(emailTemplatesAPI.list(query)),
);
export const fetchEmailTemplateById = readAction(
  "emailTemplates/fetchEmailTemplateById",
  LIST_FAILED,
  (id: string) => dataOf(emailTemplatesAPI.get(id)),
);
export const createEmailTemplate = asyncAction(
  "emailTemplates/createEmailTemplate",
  SAVE_FAILED,
  (template: EmailTemplateInput) => dataOf(emailTemplatesAPI.create(template)),
);
export const updateEmailTemplate = asyncAction(
  "emailTemplates/updateEmailTemplate",
  SAVE_FAILED,
  ({ id, data }: { id: string; data: InputOf<typeof emailTemplatesApi.update> }) =>
    dataOf(emailTemplatesAPI.update(id, data)),
);
export const deleteEmailTemplate = asyncAction(
  "emailTemplates/deleteEmailTemplate",
  "slices.emailTemplates.deleteFailed",
  removeWith((id) => emailTemplatesAPI.delete(id)),
);

/**
 * Typed by the summary, so a whole template has to pass through `summaryOf` first.
 */
const initialState = emptyLibrary<EmailTemplateSummary>();

/** As the list would return it. */
function summaryOf({ body, ...template }: EmailTemplate): EmailTemplateSummary {
  // Variables in the subject count as well as those in the body. The space keeps the end of the
  // subject from running into the start of the body and forming a variable that is in neither.
  const variableCount = extractVariables(`${template.subject} ${body}`).length;
  return { ...template, variableCount };
}

export const emailTemplatesSlice = createSlice({
  name: "emailTemplates",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    // The list's rows are summaries already and need no conversion.
    track(fetchEmailTemplates, "loading", takeList);
    // Reading one template names no loading flag, so `loading` keeps telling of the list, a
    // creation or a deletion.
    track(fetchEmailTemplateById, null, (state, one) => takeOpened(state, summaryOf(one)));
    track(createEmailTemplate, "loading", (state, one) => takeCreated(state, summaryOf(one)));
    track(updateEmailTemplate, null, (state, one) => takeOpened(state, summaryOf(one)));
    track(deleteEmailTemplate, "loading", takeDeleted);
  }),
});
