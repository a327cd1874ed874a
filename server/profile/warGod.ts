import { Text } from '../../src/core/texts';
import { attributesOf, POWER } from '../player/attributes';
import { bonusesFromOthers, onBonus } from '../player/bonuses';
import { on } from '../core/handlers';
import { heroesOf, powerOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { renewWhenChanged } from '../core/renewals';
import { need } from '../core/Refusal';
import { onStrengths } from '../player/strengths';
import { sendHeroProps } from '../heroes/heroRequests';

/** What a request asks for; any other raises him. */
const QUERIES = [1, 3, 4];
const HIGHEST = 20;
const OPENS_AT = 100_000;
/** The power that each level takes, times the level. */
const STEP = 20_000;

const warGod = (player: Player) => player.slice('warGod', () => ({ level: 1 }));
const startOf = (level: number) => OPENS_AT + (STEP * level * (level - 1)) / 2;
/** The first level gives nothing yet. */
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
    baseInfo: [STEP * level, startOf(level), bonus(level), HIGHEST].join(':'),
    totalPower: BigInt(powerOf(player, Object.values(heroesOf(player)))),
    openPower: OPENS_AT,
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
    need(own.level < HIGHEST && powerOf(player, all) >= startOf(own.level + 1), Text.NOT_ENOUGH_WAR_GOD_POWER);
    own.level++;
    sendHeroProps(context, all);
  }
  return state(player);
});
