/** What the main process is given. Tests pass a recording stand-in. */

export type Toolkit = Pick<
  typeof Electron.CrossProcessExports,
  "app" | "BrowserWindow" | "ipcMain" | "Notification" | "shell"
>;

export interface Host {
  platform: NodeJS.Platform;
  /** The page and the bridge script are found from here, whatever the working directory is. */
  mainModuleUrl: string;
  /** The object store's origins, as in the page's security policy. */
  fileOrigins: string[];
  /** Used only while the app isn't packaged. */
  devServerUrl?: string;
}
