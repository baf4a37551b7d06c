import { authenticateAsync, hasHardwareAsync, isEnrolledAsync } from "expo-local-authentication";

/** Neither call rejects. */
export const biometrics = {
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
