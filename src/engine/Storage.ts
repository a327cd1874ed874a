import { platform } from './Platform';
import { report } from './report';

/**
 * Values that the device refused to store, because its storage is full or the browser window is private. These values
 * are lost when the page is closed.
 */
const unstoredValues = new Map<string, string>();

/** Values stored on the device. A missing or damaged value is read as null. */
export const storage = {
  getText(key: string): string | null {
    try {
      return unstoredValues.get(key) ?? platform.store.get(key);
    } catch {
      return null;
    }
  },

  /** Returns whether the device has stored the value. */
  setText(key: string, value: string): boolean {
    try {
      platform.store.set(key, value);
      unstoredValues.delete(key);
      return true;
    } catch (error) {
      report(`"${key}" could not be stored`, error);
      // `getText` returns the value until the page is closed.
      unstoredValues.set(key, value);
      return false;
    }
  },

  /** Returns a value that `setJson` has stored. Null if there is none, or if its text is damaged. */
  getJson<T>(key: string): T | null {
    const text = storage.getText(key);
    if (text === null) return null;
    try {
      return JSON.parse(text) as T;
    } catch {
      report(`the stored value "${key}" is damaged`);
      return null;
    }
  },

  setJson(key: string, value: unknown): boolean {
    return storage.setText(key, JSON.stringify(value));
  },

  remove(key: string): void {
    unstoredValues.delete(key);
    try {
      platform.store.remove(key);
    } catch (error) {
      report(`"${key}" could not be removed`, error);
    }
  },
};
