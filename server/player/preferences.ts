import { SystemConfigurationDefineType as Kind } from '../../src/player/SystemConfigurationDefineType';
import { attributesOf, VIP_LEVEL } from './attributes';
import type { Player } from '../core/Player';

const OFF = 1;
const ON = 2;
const none = (): Record<number, number> => ({});

export function preferencesOf(player: Player): Record<number, number> {
  const preferences = player.slice('settings', none);
  // The automatic use of potions is off until the player turns it on, so that no potions are used without his consent.
  preferences[Kind.useBloodBottleRate] ??= OFF;
  return preferences;
}

export const isPreferenceOn = (player: Player, kind: Kind): boolean => player.look('settings', none)[kind] === ON;

/** The VIP level that other players see; 0 if the player hides it. */
export const shownVip = (player: Player): number =>
  isPreferenceOn(player, Kind.hideVip) ? 0 : attributesOf(player)[VIP_LEVEL];

/** The share of health, in ten-thousandths, below which the player's teams use potions; 0 for never. */
export function drinksBelow(player: Player): number {
  const rate = player.look('settings', none)[Kind.useBloodBottleRate] ?? OFF;
  return rate === OFF ? 0 : rate;
}
