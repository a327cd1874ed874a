import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { addProp, propText, type Sums } from '../../src/court/artifactRules';
import { STEPS_PER_STAR } from '../../src/court/scoreRules';
import { attributesOf, LEVEL } from '../player/attributes';
import { onBonus, onLordUnit } from '../player/bonuses';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { boughtProducts, onSale } from '../shop/payments';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, pay } from '../player/rewards';
import { numberSetting, row, setting, memoize } from '../core/tables';
import { drumOf, scoreRow } from './ownDrum';
import { powerOfProps } from './ownArtifacts';
import { sendHeroProps } from '../heroes/heroUpdates';
import { onStrengths } from '../player/strengths';
import { translate } from '../core/translation';
import { onTeamPower } from '../heroes/heroPower';
import { DRUM_PACKS, STAR_PACK, UNLOCK_PACK } from '../../src/court/drumPackKinds';
import { columnText } from '../../src/core/columnText';

// The war drum strengthens all heroes of a player and helps in battle. It has levels, which the player buys, and
// scores: pieces of music that bring attribute bonuses. `warDrumScores` has the requests with which he unlocks them.

export function sendDrumPower(context: Context): void {
  sendHeroProps(context, Object.values(heroesOf(context.player)));
  context.push('ProtoPlayer_PlayerGetZhanguAddPowerReq', { power: drumPower(context.player) });
}

// Levels of the war drum

onBonus('heroes', (player) => row('ZHANGU', drumOf(player).level)?.prop ?? '');

onLordUnit(BattleConfig.UNIT_TYPE_ZHANGU, (player) => {
  const { level, scores } = drumOf(player);
  if (!level) return null;
  const skills = scores.flatMap(({ step }, i): [number, number][] =>
    step < STEPS_PER_STAR ? [] : [[scoreRow(i, 1)!.skill, Math.floor(step / STEPS_PER_STAR)]],
  );
  return { idStr: '0', skills: Object.fromEntries(skills), intMap: { lv: level, msLv: skills.length } };
});

on('ProtoPlayer_PlayerUpgradeZhanguReq', (_request, context) => {
  const drum = drumOf(context.player);
  const next = row('ZHANGU', drum.level + 1);
  need(next);
  if (drum.level) pay(context, next.cost);
  else need(attributesOf(context.player)[LEVEL] >= numberSetting(Setting.DRUM_FREE_FROM));
  drum.level++;
  sendDrumPower(context);
  return { zhanguLv: drum.level };
});

/** Power that the war drum adds to every team of the player. */
const drumPower = (player: Player): number =>
  powerOfProps([row('ZHANGU', drumOf(player).level)?.prop ?? '', scoreProps(player)].filter(Boolean).join(','));

onTeamPower(drumPower);

on('ProtoPlayer_PlayerGetZhanguAddPowerReq', (_request, { player }) => ({ power: drumPower(player) }));

onSale(
  DRUM_PACKS,
  (context) => {
    need(!drumOf(context.player).level);
    return {
      name: translate('War drum'),
      // Runs when the player has paid.
      credit() {
        drumOf(context.player).level ||= 1;
        give(context, setting(Setting.DRUM_PACK));
        sendDrumPower(context);
        context.push('ProtoPlayer_PlayerUpgradeZhanguReq', { zhanguLv: drumOf(context.player).level });
      },
    };
  },
  UNLOCK_PACK,
);

onSale(
  DRUM_PACKS,
  (context, { id }) => {
    const { level } = drumOf(context.player);
    need(level && level <= numberSetting(Setting.DRUM_STAR_PACK_UNTIL) && !boughtProducts(context.player)[id]?.count);
    return { name: translate('Gifts for the war drum'), credit: () => give(context, setting(Setting.DRUM_STAR_PACK)) };
  },
  STAR_PACK,
);

// Scores of the war drum: pieces of music whose voices the player unlocks for attribute bonuses

const voiceProps = (score: number, step: number, place: number) => columnText(scoreRow(score, step), `prop${place}`);

/** The voices of a score, which are numbered from 1 in the columns of the table. */
export const VOICE_NUMBERS = [1, 2, 3, 4, 5, 6];

/**
 * Sum of the attribute bonuses of the first `steps` steps of a score, which the player has completed. Each step has a
 * bonus for each of its voices, and one for its completion.
 */
const stepProps = memoize((scoreAndSteps: string): string => {
  const [score, steps] = scoreAndSteps.split(':').map(Number);
  const sums: Sums = new Map();
  for (let step = 1; step <= steps; step++) {
    const bonuses = [...VOICE_NUMBERS.map((voice) => voiceProps(score, step, voice)), scoreRow(score, step)!.upprop];
    for (const bonus of bonuses.flatMap((text) => splitList(text))) addProp(sums, bonus);
  }
  return propText(sums);
});

const scoreProps = (player: Player) =>
  drumOf(player)
    .scores.flatMap(({ step, voices }, i) => [
      stepProps(`${i}:${step}`),
      ...voices.map((sings, place) => (sings ? voiceProps(i, step + 1, place + 1) : '')),
    ])
    .filter(Boolean)
    .join(',');

onBonus('heroes', scoreProps);

/** Level of the drum and state of the scores: "level__steps:voices,…"; "0" without a drum. */
onStrengths((player) => {
  const { level, scores } = drumOf(player);
  const scoreTexts = scores.map(({ step, voices }) => `${step}:${voices.map(Number).join('')}`);
  return { detailedProps: { 14: level ? `${level}__${scoreTexts.join(',')}` : '0' } };
});
