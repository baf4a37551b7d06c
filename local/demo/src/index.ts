/** Demo data and a bureau's actions over HTTP, for `./dev start`, tests and benchmarks. */
export { type Login, openBureau, signIn } from "./account.ts";
export { type Api, apiAt } from "./api.ts";
export { addCasework } from "./casework.ts";
export { demonstrate, LOGIN } from "./demonstration.ts";
export { addFile, addLibrary } from "./library.ts";
export { addMoreClients } from "./moreClients.ts";
export { addCompany, addEmployee, type Client } from "./office.ts";
export { createPayRun, payrollRows, sendPayRun, sendPayslips, workOut } from "./payRun.ts";
export { addSecondJob } from "./phoneDocuments.ts";
export { demonstrateConversations } from "./phoneConversations.ts";
export { DEMO_INSTALL_ID, demonstratePhones, PHONE_LOGINS } from "./phones.ts";
export { openSecondBureau, SECOND_LOGIN } from "./secondBureau.ts";
export { demonstrationLink } from "./sharedLink.ts";
export { leaverOf, type Person, staffOf, starterOf } from "./staff.ts";
export { MEMBER_LOGIN } from "./workspace.ts";
