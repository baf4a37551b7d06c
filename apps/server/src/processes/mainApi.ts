/** The main API, put together: which guard stands before which router. */
import express, { type ErrorRequestHandler, type Express, type RequestHandler } from "express";
import { sendServerError } from "../platform/answers.ts";
import { clientIp, trustProxySetting } from "../platform/clientAddress.ts";
import { healthRoutes } from "../platform/healthRoutes.ts";
import { logFor } from "../platform/log.ts";
import { taxConfigRoutes } from "../taxYears/taxConfigRoutes.ts";

const log = logFor("api");

const answerUnknownPath: RequestHandler = (req, res) => {
  log.info(`404 ${req.method} ${req.path} from ${clientIp(req)}, ${req.get("user-agent") ?? "-"}`);
  res.status(404).json({
    success: false,
    message: "Endpoint bulunamadı",
    error: "Not Found",
    path: req.path,
  });
};

/** What a guard passes on instead of answering. Express knows it by its four arguments. */
const answerError: ErrorRequestHandler = (err, req, res, _next) => {
  sendServerError(res, err, `${req.method} ${req.path}`);
};

export function createMainApi(): Express {
  const app = express();
  app.disable("x-powered-by");
  app.set("trust proxy", trustProxySetting());

  app.use("/tax-config", taxConfigRoutes);
  app.use("/health-check", healthRoutes);

  app.use(answerUnknownPath);
  app.use(answerError);
  return app;
}
