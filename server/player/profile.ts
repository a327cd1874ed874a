import { cleanName } from '../../src/core/cleanName';
import type { Player } from '../core/Player';

const NAME_LENGTH = 14;

export interface Profile {
  name: string;
  /** Template id of the hero whose head stands for him. */
  icon: number;
  logins: number;
  /** Through which shop he came last. */
  channel?: number;
  hasFollowGift?: boolean;
  /** From where he has logged in, as his client says. */
  place?: string;
  hasPhoneGift?: boolean;
}

export function profile(player: Player): Profile {
  return player.slice('profile', ({ record }) => ({
    name: cleanName(record.account).slice(0, NAME_LENGTH) || `Player ${record.uid}`,
    icon: 1001,
    logins: 0,
  }));
}
