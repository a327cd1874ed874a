import type { Player } from '../core/Player';
import { beastsOf } from './ownBeasts';
import { drumOf } from './ownDrum';

/** Fields of the login message about the beasts and the war drum. */
export function templeAtLogin(player: Player) {
  const { active, ridden, step, exp, skills, stars } = beastsOf(player);
  return {
    zhanGuLv: drumOf(player).level,
    actMountId: active,
    selMountId: ridden,
    mountIndex: step,
    mountExp: exp,
    mountSkLv: skills,
    mountStar: stars,
  };
}
