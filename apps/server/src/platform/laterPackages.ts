/** Large packages that a process loads when it first needs them. Many never do, and start sooner. */
import { createRequire } from "node:module";

const load = createRequire(import.meta.url);

export const bullmq = () => load("bullmq") as typeof import("bullmq");
export const nodemailer = () => load("nodemailer") as typeof import("nodemailer");
