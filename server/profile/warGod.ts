import { Text } from '../../src/core/texts';
import { WarGodRequest } from '../../src/player/WarGodRequest';
import { attributesOf, POWER } from '../player/attributes';
import { bonusesFromOthers, onBonus } from '../player/bonuses';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { renewWhenChanged } from '../core/renewals';
import { need } from '../core/Refusal';
import { onStrengths } from '../player/strengths';
import { sendHeroProps } from '../heroes/heroUpdates';
import { powerOf } from '../heroes/heroPower';

// The war god strengthens all heroes. The player raises him by levels when his heroes have enough power.

/** Values of `type` that only request the state. Any other value raises the war god by a level. */
const QUERIES: readonly number[] = [WarGodRequest.OPEN_WINDOW, WarGodRequest.GET_STATE, WarGodRequest.REFRESH_PAGE];
const HIGHEST_LEVEL = 20;
const POWER_TO_OPEN = 100_000;
/** Power that the next level requires in addition to the present one, for each level that the war god already has. */
const POWER_PER_LEVEL = 20_000;

const warGod = (player: Player) => player.slice('warGod', () => ({ level: 1 }));
const powerFor = (level: number) => POWER_TO_OPEN + (POWER_PER_LEVEL * level * (level - 1)) / 2;
/** The bonus that the war god gives to all heroes. On the first level there is none. */
const bonus = (level: number) => `atk_0_${40 * (level - 1)},def_0_${25 * (level - 1)},maxhp_0_${800 * (level - 1)}`;

onBonus('heroes', (player) => bonus(warGod(player).level));
onStrengths((player) => {
  const { level } = warGod(player);
  return { detailedProps: { 3: `${bonus(level)}|${level}` } };
});

function state(player: Player) {
  const { level } = warGod(player);
  return {
    wushengLv: level,
    baseInfo: [POWER_PER_LEVEL * level, powerFor(level), bonus(level), HIGHEST_LEVEL].join(':'),
    totalPower: BigInt(powerOf(player, Object.values(heroesOf(player)))),
    openPower: POWER_TO_OPEN,
  };
}

renewWhenChanged(
  (context) => context.push('ProtoPlayer_PlayerWushengUpgradeReq', state(context.player)),
  ({ player }) => `${bonusesFromOthers(player)} ${attributesOf(player)[POWER]}`,
);
on('ProtoPlayer_PlayerWushengUpgradeReq', ({ type }, context) => {
  const { player } = context;
  const own = warGod(player);
  const all = Object.values(heroesOf(player));
  if (!QUERIES.includes(type)) {
    need(own.level < HIGHEST_LEVEL && powerOf(player, all) >= powerFor(own.level + 1), Text.NOT_ENOUGH_WAR_GOD_POWER);
    own.level++;
    sendHeroProps(context, all);
  }
  return state(player);
});
