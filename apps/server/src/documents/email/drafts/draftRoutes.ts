/** `/email-templates`: saved e-mail drafts. */
import { emailTemplatesApi } from "@quorvex/contracts/api/emailTemplates";
import { featureRouter } from "../../../platform/requests/routes.ts";
import {
  createTemplate,
  deleteTemplate,
  getTemplate,
  listTemplates,
  updateTemplate,
} from "./draftController.ts";

/**
 * The base path is given once here. The calls below name no method or path, only the contract
 * entry that each handler answers, so the two must be paired correctly.
 */
export const draftRoutes = featureRouter("/email-templates");
draftRoutes.serve(emailTemplatesApi.list, listTemplates);
draftRoutes.serve(emailTemplatesApi.get, getTemplate);
draftRoutes.serve(emailTemplatesApi.create, createTemplate);
draftRoutes.serve(emailTemplatesApi.update, updateTemplate);
draftRoutes.serve(emailTemplatesApi.remove, deleteTemplate);
