/*
 * Binds the folder contracts for listing, creating, updating and deleting to their controller
 * handlers, on one router under /file-folders.
 */
import { fileFoldersApi } from "@quorvex/contracts/api/files";
import { featureRouter } from "../../platform/requests/routes.ts";
import { create, list, remove, update } from "./fileFolderController.ts";

export const fileFolderRoutes = featureRouter("/file-folders");
fileFolderRoutes.serve(fileFoldersApi.list, list);
fileFolderRoutes.serve(fileFoldersApi.create, create);
fileFolderRoutes.serve(fileFoldersApi.update, update);
fileFolderRoutes.serve(fileFoldersApi.remove, remove);
