/** Large packages that a process loads when it first needs them. Many never do, and start a tenth sooner. */
import { createRequire } from "node:module";

const load = createRequire(import.meta.url);

export const bullmq = () => load("bullmq") as typeof import("bullmq");
export const nodemailer = () => load("nodemailer") as typeof import("nodemailer");
/** An `import` would read all that the module exports, and so load the client behind `fetch`. */
export const http = () => load("node:http") as typeof import("node:http");
