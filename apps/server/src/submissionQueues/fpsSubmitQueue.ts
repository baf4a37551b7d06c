export { addSubmitJob, SUBMIT_QUEUE } from "./submissionQueues.ts";
