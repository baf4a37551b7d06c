/** The director's operations, as the internal router for the mobile API takes them. */
import type { DirectorOperations } from "../../phone/desk/internal/directorTransfer.ts";
import { refusalOf } from "../shared/transferError.ts";
import * as steps from "./directorSteps.ts";
import { directorGet, directorList, directorLookupAgent } from "./directorViews.ts";

export const director: DirectorOperations = {
  directorList,
  directorGet,
  directorLookupAgent,
  ...steps,
  refusalOf(error) {
    const refused = refusalOf(error);
    if (!refused) return null;
    const { status, code, publicText, extra } = refused;
    return { status, code, message: publicText, extra };
  },
};
