import { authenticateAsync, hasHardwareAsync, isEnrolledAsync } from "expo-local-authentication";

/** Neither call rejects. */
export const biometrics = {
  /** A phone always has a prompt: without a sensor it asks for the device's passcode. */
  hasPrompt: true,
  /** True if the device has a sensor and an enrolled face or finger. */
  isAvailable: (): Promise<boolean> =>
    Promise.all([hasHardwareAsync(), isEnrolledAsync()]).then(
      (checks) => checks.every(Boolean),
      () => false,
    ),
  confirm: (promptMessage: string): Promise<boolean> =>
    authenticateAsync({ promptMessage }).then(
      ({ success }) => success,
      () => false,
    ),
};
