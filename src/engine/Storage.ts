import { platform } from './Platform';
import { report } from './report';

/** Values kept on the device. What is absent or damaged gives nothing. */
export const storage = {
  getText(key: string): string | null {
    try {
      return platform.store.get(key);
    } catch {
      return null;
    }
  },

  setText(key: string, value: string): void {
    try {
      platform.store.set(key, value);
    } catch (error) {
      report(`"${key}" could not be stored`, error);
    }
  },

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

  setJson(key: string, value: unknown): void {
    storage.setText(key, JSON.stringify(value));
  },

  remove(key: string): void {
    try {
      platform.store.remove(key);
    } catch (error) {
      report(`"${key}" could not be removed`, error);
    }
  },
};
