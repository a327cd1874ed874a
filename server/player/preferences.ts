import { SystemConfigurationDefineType as Kind } from '../../src/player/SystemConfigurationDefineType';
import { attributesOf, VIP_LEVEL } from './attributes';
import type { Player } from '../core/Player';

const OFF = 1;
const ON = 2;
const none = (): Record<number, number> => ({});

export function preferencesOf(player: Player): Record<number, number> {
  const own = player.slice('settings', none);
  // Nobody's potions are drunk before he wants it.
  own[Kind.useBloodBottleRate] ??= OFF;
  return own;
}

export const isPreferenceOn = (player: Player, kind: Kind): boolean => player.look('settings', none)[kind] === ON;

/** What others see of it. */
export const shownVip = (player: Player): number =>
  isPreferenceOn(player, Kind.hideVip) ? 0 : attributesOf(player)[VIP_LEVEL];

/** The health in ten-thousandths below which his teams drink; 0 never. */
export function drinksBelow(player: Player): number {
  const rate = player.look('settings', none)[Kind.useBloodBottleRate] ?? OFF;
  return rate === OFF ? 0 : rate;
}
