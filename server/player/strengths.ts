import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';

type Shown = Init<
  Pick<
    Messages['ProtoHero.HeroGetOtherPlayerHeroInfoResp'],
    'detailedProps' | 'tacticalInfo' | 'mountInfo' | 'weaponInfo' | 'skillInfo' | 'ministerPower'
  >
>;
type Part = (player: Player, server: GameServer) => Shown;

const parts: Part[] = [];

/**
 * Registers the data of a feature that strengthens all heroes and troops of a player. Other players receive these data
 * when they look at his heroes.
 */
export function onStrengths(part: Part): void {
  parts.push(part);
}

export function strengthsOf(player: Player, server: GameServer): Shown {
  const shown = parts.map((part) => part(player, server));
  return Object.assign({}, ...shown, {
    detailedProps: Object.assign({}, ...shown.map(({ detailedProps }) => detailedProps)),
  });
}
