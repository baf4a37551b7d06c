/** A company's files and folders, created through the API. */
import { addFile as uploadFile, type Client } from "@quorvex/demo";
import { texts as companyTexts } from "../src/features/companies/texts.ts";
import type { Language } from "../src/shared/i18n/dictionary.ts";
import type { ClientWindow } from "./window.ts";

export async function addFolder(
  { bureau, companyId }: Client,
  name: string,
  parentId?: string,
): Promise<string> {
  const folder = { name, parentId, pool: "documents", company: companyId };
  const { data } = await bureau.call<{ data: { _id: string } }>("POST", "/file-folders", folder);
  // The id can be the parentId of another folder or the folderId of addFile.
  return data._id;
}

/** The file's content is its name. */
export function addFile(
  { bureau, companyId }: Client,
  originalName: string,
  { mime = "text/plain", folderId }: { mime?: string; folderId?: string } = {},
): Promise<string> {
  // `as const` keeps pool as the literal "documents"; otherwise its type would widen to string.
  const upload = { pool: "documents", originalName, mime, companyId, folderId } as const;
  return uploadFile(bureau, upload, originalName);
}

/** Opens the files dialog from a card of the companies page. */
export async function openCompanyFiles(
  app: ClientWindow,
  name: string,
  language: Language = "en",
): Promise<void> {
  const t = companyTexts[language];
  // The wait starts before the field is filled, or a quick answer could be missed. The pattern
  // wants a word character straight after `search=`, so `/companies?page=1&search=Wharfe` counts,
  // but the unfiltered list with an empty search doesn't. A name that begins with a character the
  // address has to escape would never match.
  const searched = app.page.waitForResponse(/\/companies\?.*search=\w/u);
  await app.field(t("companies.search")).fill(name);
  await searched;
  await app.settle();
  await app.button(t("companyCard.actionsOf", { name })).click();
  await app.page
    .getByRole("menuitem", { name: t("companyCard.buttons.files"), exact: true })
    .click();
  await app.page.getByRole("dialog").waitFor();
  await app.settle();
}
