import { GameLocalStorage } from '../core/GameLocalStorage';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { CharData } from '../player/CharData';

// The types of the shops that the player has opened today. These shops have no red dot until a new day begins. The browser
// stores them as "time:type,type,", with the server time of the last change.

const { GAME_STORAGE_SHOP_RED_DOT: STORAGE_KEY } = SysGameConfig;

/** Reads the shops that the player has opened today. Deletes a list of an earlier day. */
export function loadOpenedShops(): Set<number> {
  const text = GameLocalStorage.getItem(STORAGE_KEY);
  if (!text) return new Set();
  const [time, list, ...more] = text.split(':');
  const isReadable = list !== undefined && !more.length;
  if (isReadable && !CharData.isDayReset(Number(time))) return new Set(splitList(list).map(Number));
  GameLocalStorage.setItem(STORAGE_KEY, '');
  return new Set();
}

export function saveOpenedShops(shopTypes: ReadonlySet<number>): void {
  const list = [...shopTypes].map((type) => `${type},`).join('');
  GameLocalStorage.setItem(STORAGE_KEY, list && `${CharData.getCurServerTime()}:${list}`);
}
