/*
 * Describes the stops of a tour through company files, each a named state of the screen. Every
 * stop starts from the same prepared data and route, and its act function clicks on until that
 * state is reached. Labels come from texts in the stop's language, so the same steps work in any
 * language that texts holds.
 */
import { addCompany } from "@quorvex/demo";
import { addFile, addFolder, openCompanyFiles } from "../../../test/companyFiles.ts";
import type { Desktop } from "../../../test/desktop.ts";
import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

const COMPANY = "Wharfe Cycles Ltd";
const EMPTY_COMPANY = "Nidd Florists Ltd";
const FILE = "Letter of engagement.pdf";

/**
 * One company gets folders and files of several types, the other stays empty for the "empty" stop.
 * The parent folder is made before "2026-27", which needs its id.
 */
async function prepare(desktop: Desktop) {
  await desktop.switchOn(["files"]);
  const { api } = await desktop.session();
  await addCompany(api, { companyName: EMPTY_COMPANY, payeReference2: "NF100" });
  const client = await addCompany(api, { companyName: COMPANY, payeReference2: "WC100" });
  const folderId = await addFolder(client, "HMRC letters");
  await addFolder(client, "2026-27", folderId);
  await addFolder(client, "Contracts");
  await addFile(client, "Coding notice.pdf", { mime: "application/pdf", folderId });
  await addFile(client, "Hours October.csv", { mime: "text/csv" });
  await addFile(client, "Shop front.png", { mime: "image/png" });
  const fileId = await addFile(client, FILE, { mime: "application/pdf" });
  // The file already has one share, so the share dialog has something to list.
  await api.call("POST", `/files/${fileId}/share`, {
    targets: [{ targetType: "company", targetId: client.companyId }],
  });
}

const base = { route: "/companies", prepare } as const;

export const stops: Stop[] = [
  { ...base, name: "list", act: (app, language) => openCompanyFiles(app, COMPANY, language) },
  {
    ...base,
    name: "empty",
    async act(app, language) {
      await openCompanyFiles(app, EMPTY_COMPANY, language);
      await app.button(texts[language]("folderNav.newFolder")).click();
    },
  },
  ...(["share", "rename", "move", "delete"] as const).map((action): Stop => ({
    ...base,
    name: action,
    async act(app, language) {
      const t = texts[language];
      await openCompanyFiles(app, COMPANY, language);
      await app.button(t("companyFilesModal.actionsOf", { name: FILE })).click();
      // The action doubles as a key under companyFilesModal.menu, so an action added to the list
      // above needs a text there.
      const name = t(`companyFilesModal.menu.${action}`);
      await app.page.getByRole("menuitem", { name, exact: true }).click();
    },
  })),
];
