import { TAVO } from '../../src/core/PlatformType';
import type { GameServer } from '../core/GameServer';
import { translate } from '../core/translation';
import type { Player } from '../core/Player';

export interface Profile {
  name: string;
  /** Template id of the hero whose head stands for him. */
  icon: number;
  logins: number;
  /** The channel whose rules hold for him. */
  edition?: number;
  hasFollowGift?: boolean;
  /** From where he has logged in, as his client says. */
  place?: string;
  hasPhoneGift?: boolean;
}

/** Until he chooses one. The name of his account is nobody else's business, and nobody can choose one with a space. */
export const firstName = ({ uid }: Player): string => translate('Lord {s1}', uid);

/** Where heroes learn by training instead of stars. */
export const learnsByTraining = (player: Player): boolean => TAVO.includes(String(profileOf(player).edition));

/** Only apps of channels can bind a phone or lead to a store. Nobody else has anything to be thanked for there. */
export const hasApps = ({ forDevelopers, editions }: Pick<GameServer, 'forDevelopers' | 'editions'>): boolean =>
  forDevelopers || editions.length > 0;

export function profileOf(player: Player): Profile {
  return player.slice('profile', () => ({ name: firstName(player), icon: 1001, logins: 0 }));
}
