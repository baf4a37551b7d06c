import { taxFormsApi } from "@quorvex/contracts/api/taxForms";
import { featureRouter } from "../../platform/requests/routes.ts";
import * as handlers from "./taxFormHandlers.ts";

export const taxFormRoutes = featureRouter("/employees");
taxFormRoutes.serve(taxFormsApi.generateP45, handlers.generateP45);
taxFormRoutes.serve(taxFormsApi.downloadP45Pdf, handlers.downloadP45Pdf);
taxFormRoutes.serve(taxFormsApi.getP60Data, handlers.getP60Data);
taxFormRoutes.serve(taxFormsApi.downloadP60Pdf, handlers.downloadP60Pdf);
taxFormRoutes.serve(taxFormsApi.generateP60, handlers.generateP60);
