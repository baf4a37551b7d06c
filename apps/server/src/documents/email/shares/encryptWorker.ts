/** The worker thread that encrypts a PDF. */
import { answerQuestions } from "../../../platform/workerThread.ts";
import { encryptPdf } from "../../pdf/encryptPdf.ts";

export interface EncryptQuestion {
  pdf: Uint8Array;
  password: string;
}

/** Null when the PDF is damaged or encrypted already. */
export type EncryptAnswer = Uint8Array | null;

answerQuestions(({ pdf, password }: EncryptQuestion): Promise<EncryptAnswer> =>
  encryptPdf(pdf, password).catch(() => null),
);
