/** `/tax-config`: the published figures of a tax year, for anybody. */
import { Router } from "express";
import { getTaxConfig } from "./taxConfigController.ts";

export const taxConfigRoutes = Router();

taxConfigRoutes.get(["/", "/:year"], getTaxConfig);
