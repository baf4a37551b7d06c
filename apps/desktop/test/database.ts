export { inDatabase } from "@quorvex/server/test/inDatabase";
