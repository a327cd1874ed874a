import { TAVO_PLATFORMS } from '../../src/core/PlatformType';
import type { GameServer } from '../core/GameServer';
import { translate } from '../core/translation';
import type { Player } from '../core/Player';

export interface Profile {
  name: string;
  /** Id of the hero whose face is the player's portrait. */
  icon: number;
  logins: number;
  /** Id of the distribution channel, such as an app store, whose rules apply to the player. */
  edition?: number;
  hasFollowGift?: boolean;
  /** The place of the last login, as the client reports it. */
  place?: string;
  hasPhoneGift?: boolean;
}

/**
 * The name until the player chooses one. It must not reveal the account name. No player can choose it, since it
 * contains a space.
 */
export const firstName = ({ uid }: Player): string => translate('Lord {s1}', uid);

/** Whether the player's heroes learn skills by training instead of by stars. */
export const learnsByTraining = (player: Player): boolean => TAVO_PLATFORMS.includes(String(profileOf(player).edition));

/**
 * Whether rewards for binding a phone or rating the app are given. Only the apps of distribution channels offer these
 * functions.
 */
export const hasApps = ({ forDevelopers, editions }: Pick<GameServer, 'forDevelopers' | 'editions'>): boolean =>
  forDevelopers || editions.length > 0;

export function profileOf(player: Player): Profile {
  return player.slice('profile', () => ({ name: firstName(player), icon: 1001, logins: 0 }));
}
