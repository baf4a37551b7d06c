/*
 * Connects the API contracts for documents and library folders with the controllers that answer
 * them. Each contract is served by one handler, and the two routers are exported for the server to
 * mount. Making a letter and copying one pass through a daily limit first; the other routes have
 * no such limit here.
 */
import { documentsApi, libraryFoldersApi } from "@quorvex/contracts/api/documents";
import { MongoRateStore } from "../../core/access/mongoRateStore.ts";
import { dailyLimit } from "../../core/access/rateLimits.ts";
import { featureRouter } from "../../platform/requests/routes.ts";
import * as documents from "./documentController.ts";
import * as sharing from "./documentSharing.ts";
import * as folders from "./folderController.ts";

/** A letter can have 9 MB, and a copy needs only an empty request. */
const newLetters = dailyLimit(new MongoRateStore("letters-user"), {
  max: 500,
  message:
    "Kişi başına günde 500 yeni yazıya izin verilir. 24 saat sonra yeniden deneyin. / 500 new letters a day are allowed for each person. Try again in 24 hours.",
  code: "DOCUMENT_DAILY_LIMIT",
});

export const documentRoutes = featureRouter("/documents");
documentRoutes.serve(documentsApi.sender, documents.getSender);
documentRoutes.serve(documentsApi.list, documents.listDocuments);
documentRoutes.serve(documentsApi.get, documents.getDocument);
// `newLetters` is a list of handlers, spread in front of the controller so that a person over the
// limit never reaches it. Creating and cloning use the same list and so share one count: 300 new
// letters and 200 copies use up the day's 500.
documentRoutes.serve(documentsApi.create, ...newLetters, documents.createDocument);
// Has no daily limit, because an editor may save the same letter many times.
documentRoutes.serve(documentsApi.update, documents.updateDocument);
documentRoutes.serve(documentsApi.remove, documents.deleteDocument);
documentRoutes.serve(documentsApi.clone, ...newLetters, documents.cloneDocument);
documentRoutes.serve(documentsApi.share, sharing.shareDocument);
documentRoutes.serve(documentsApi.unshare, sharing.unshareDocument);
documentRoutes.serve(documentsApi.moveToFolder, sharing.moveDocumentToFolder);
documentRoutes.serve(documentsApi.setClientVisibility, sharing.setClientVisibility);

export const libraryFolderRoutes = featureRouter("/folders");
libraryFolderRoutes.serve(libraryFoldersApi.list, folders.listFolders);
libraryFolderRoutes.serve(libraryFoldersApi.get, folders.getFolder);
libraryFolderRoutes.serve(libraryFoldersApi.create, folders.createFolder);
libraryFolderRoutes.serve(libraryFoldersApi.update, folders.updateFolder);
libraryFolderRoutes.serve(libraryFoldersApi.remove, folders.deleteFolder);
libraryFolderRoutes.serve(libraryFoldersApi.share, folders.shareFolder);
libraryFolderRoutes.serve(libraryFoldersApi.unshare, folders.unshareFolder);
