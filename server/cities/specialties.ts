import { seeded } from '../../src/core/seeded';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { gameDay, nextDay } from '../core/daily';
import { existingRow, setting } from '../core/tables';

/** The item that the city offers as its specialty today, and when the next item is chosen. */
export function specialtyOf(city: number, now: number) {
  const goods = splitList(setting(Setting.SPECIALTIES));
  const drawn = goods[Math.floor(seeded(1000 * gameDay(now) + city)() * goods.length)];
  const [itemId, count] = drawn.split(':').map(Number);
  return { itemId, itemNum: count * existingRow('CITY', city).cityType, itemNextDrawTime: nextDay(now) };
}
