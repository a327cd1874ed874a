import { storage } from '../engine/Storage';
import { ManageBasis } from './ManageBasis';

const ALL_KEYS = 'AllKeyName';

/** Values kept on the device for each player. */
export class GameLocalStorage {
  /**
   * True on desktop pages without the SDK of a publishing channel (a platform that offers the game). `clearByPlayerUid`
   * removes values only there.
   */
  static isPlatformDebug = false;
  /** Every key ever written on this device. `clearByPlayerUid` searches this list for the keys of a player. */
  private static mapKey: Record<string, number> | null = null;

  static formatLocalStorageKey(key: string): string {
    return keyOf(GameLocalStorage.uid, key);
  }

  static getItem(key: string): string | null {
    return storage.getText(GameLocalStorage.formatLocalStorageKey(key));
  }

  static setItem(key: string, text: string | number): void {
    GameLocalStorage.record(key);
    storage.setText(GameLocalStorage.formatLocalStorageKey(key), String(text));
  }

  static getJSON<T = any>(key: string): T | null {
    return storage.getJson<T>(GameLocalStorage.formatLocalStorageKey(key));
  }

  static setJSON(key: string, value: unknown): void {
    GameLocalStorage.record(key);
    storage.setJson(GameLocalStorage.formatLocalStorageKey(key), value);
  }

  /** Deletes all values of a player, on test pages only. Without `force`, only while his level is 1. */
  static clearByPlayerUid(uid: number, force = false): void {
    if (!GameLocalStorage.isPlatformDebug || !uid) return;
    if (!force && (ManageBasis.CharData?.lv ?? 0) > 1) return;
    for (const key of Object.keys(readKeys())) storage.remove(keyOf(uid, key));
  }

  private static get uid(): number {
    return ManageBasis.CharData?.m_playerUid ?? 0;
  }

  /** Adds a key to the list of all keys, unless nobody is logged in. */
  private static record(key: string): void {
    if (!GameLocalStorage.uid) return;
    const keys = (GameLocalStorage.mapKey ??= readKeys());
    if (Object.hasOwn(keys, key)) return;
    keys[key] = 1;
    storage.setJson(ALL_KEYS, keys);
  }
}

/**
 * Checks the type of the stored value, because another application on the same web address may have stored its own
 * value under this key.
 */
function readKeys(): Record<string, number> {
  const keys = storage.getJson<Record<string, number>>(ALL_KEYS);
  return typeof keys === 'object' && keys ? keys : {};
}

function keyOf(uid: number, key: string): string {
  return `UID${uid}_${key}`;
}
