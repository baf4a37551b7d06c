/** The catalogue of work areas at `/modules`, and each person's switches under `/users`. */
import { Router } from "express";
import {
  bulkUpdatePreferences,
  getMyModules,
  listVisibleModules,
  toggleModule,
} from "./moduleController.ts";

export const moduleRoutes = Router();
moduleRoutes.get("/", listVisibleModules);

export const ownModuleRoutes = Router();
ownModuleRoutes.get("/me/modules", getMyModules);
ownModuleRoutes.put("/me/modules", bulkUpdatePreferences);
ownModuleRoutes.patch("/me/modules/:moduleId", toggleModule);
