/** The device's secure store. Items are readable only while it is unlocked, and no backup carries them away. */
import * as SecureStore from "expo-secure-store";

const ACCESS = { keychainAccessible: SecureStore.WHEN_UNLOCKED_THIS_DEVICE_ONLY };

export const secrets = {
  read: (key: string): Promise<string | null> => SecureStore.getItemAsync(key, ACCESS),
  write: (key: string, value: string): Promise<void> =>
    SecureStore.setItemAsync(key, value, ACCESS),
  remove: (key: string): Promise<void> => SecureStore.deleteItemAsync(key, ACCESS),
};
