/** The catalogue of work areas at `/modules`, and each person's switches under `/users`. */
import { modulesApi } from "@quorvex/contracts/api/modules";
import { featureRouter } from "../../platform/requests/routes.ts";
import {
  bulkUpdatePreferences,
  getMyModules,
  listVisibleModules,
  toggleModule,
} from "./moduleController.ts";

export const moduleRoutes = featureRouter("/modules");
moduleRoutes.serve(modulesApi.catalogue, listVisibleModules);

export const ownModuleRoutes = featureRouter("/users");
ownModuleRoutes.serve(modulesApi.mine, getMyModules);
ownModuleRoutes.serve(modulesApi.setMany, bulkUpdatePreferences);
ownModuleRoutes.serve(modulesApi.toggle, toggleModule);
