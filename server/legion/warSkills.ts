import { Side } from '../../src/worldmap/cityRules';
import { attributesOf, POWER } from '../player/attributes';
import { type City, isAtWar, type WarSkills } from '../cities/cities';
import { sendCity } from '../cities/cityRecords';
import { on } from '../core/handlers';
import { hasRight, type Legion, needLegion } from './legions';
import { fatigueOf } from '../../src/citywar/war/lineRules';
import { need } from '../core/Refusal';
import { row } from '../core/tables';
import { Text } from '../../src/core/texts';
import { linesOf } from '../cities/battlefields';
import { isInTruce, sideOf } from '../cities/warRules';
import { techOf, sendCounts, sendToWatchers, watchedCity } from '../cities/warReports';
import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import type { Fighter } from '../cities/Fighter';
import { levelOfSkill } from './legionSkills';

// Skills that legions and their members use during a city war

/** Kinds of skills: the remainder of `skilltype` divided by 3. */
const ATTACK_SKILL = 1;
const RESERVES_SKILL = 2;
const REST_SKILL = 0;
const noSkillsUsed = (): WarSkills => ({ uses: {}, own: {}, props: [], rest: '' });

/** A member uses a skill of his legion, or one of his own, in the war that he watches. */
on('ProtoFaction_FactionUseDayBuffReq', ({ id, factionSkill: isLegionSkill }, context) => {
  const { server, player } = context;
  const city = watchedCity(server, player);
  const legion = needLegion(context);
  const isWar = city && isAtWar(city) && !isInTruce(server, city);
  const side = isWar ? sideOf(server, legion, city) : Side.NONE;
  need(city && side);
  const used = city.skills?.[legion.uid] ?? noSkillsUsed();
  const buffId = isLegionSkill ? needLegionSkill(context, legion, used, id) : needOwnSkill(player, used, id);
  const buff = row('CBUFF', buffId);
  need(buff && (isLegionSkill || buff.FactionSkill === 1));

  if (isLegionSkill) used.uses[id] = (used.uses[id] ?? 0) + 1;
  else used.own[player.uid] = [used.own[player.uid], id].filter(Boolean).join(',');
  city.skills = { ...city.skills, [legion.uid]: used };
  // "atk_share_count": the share is in hundredths of a percent.
  const [, share, count] = buff.prop.split('_').map(Number);
  /** What clients animate. */
  const strMap: Record<string, string> = {};
  const kind = buff.skilltype % 3;
  if (kind === ATTACK_SKILL) used.props.push(buff.prop);
  if (kind === RESERVES_SKILL) strMap.addInfo = callReserves(context, city, side, count);
  if (kind === REST_SKILL) {
    const fighters = linesOf(server, city).fighters.filter(
      (fighter) => fighter.legion === legion.uid && (isLegionSkill || fighter.player === player.uid),
    );
    strMap.fatigueInfo = reduceFatigue(fighters, share / 100);
    const [, timesUsed = 0] = used.rest.split(':').map(Number);
    used.rest = `${buffId}:${timesUsed + 1}`;
  }
  const use = {
    cityId: city.id,
    playerUid: BigInt(player.uid),
    factionId: legion.uid,
    cBuffId: buffId,
    cityTech: techOf(server, city),
    strMap,
  };
  sendToWatchers(server, city, 'ProtoFaction_FactionUseDayBuffReq', use, player);
  return use;
});

/** The effect (`CBUFF`) of a legion skill at its present level. Refuses if the player may not use it in this war. */
function needLegionSkill({ server, player }: Context, legion: Legion, used: WarSkills, id: number): number {
  need(hasRight(legion, player, 'FactionSkill'), Text.POST_FORBIDS_SKILLS);
  const level = levelOfSkill(server, legion, id);
  need(level?.CBuff && (used.uses[id] ?? 0) < level.onceUse, Text.NO_USES_LEFT);
  return level.CBuff;
}

/** The effect of a player's own skill, which has the same id. Refuses if he has used the skill in this war. */
function needOwnSkill(player: Player, used: WarSkills, id: number): number {
  need(!used.own[player.uid]?.split(',').includes(String(id)), Text.NO_USES_LEFT);
  return id;
}

/** Adds groups as strong as the player. Returns the battle line of each new group, from 1, as "line:1,…". */
function callReserves({ server, player }: Context, city: City, side: Side, count: number): string {
  const fightersBefore = new Set(linesOf(server, city).fighters);
  for (let i = 0; i < count; i++)
    city.troops.push({ player: player.uid, group: 0, side, power: attributesOf(player)[POWER] });
  // `linesOf` first sends new troops of the city into the battle lines.
  const lines = linesOf(server, city);
  const reserves = lines.fighters.filter((fighter) => !fightersBefore.has(fighter));
  const linesOfReserves = reserves.map(({ atLine }) => `${atLine + 1}:1`).join(',');
  sendCounts(server, city, lines, { isBuff: true });
  sendCity(server, city);
  return linesOfReserves;
}

/** Lets groups rest. `percent` is subtracted from their fatigue. Returns their new condition as "uid:cz,…". */
function reduceFatigue(fighters: readonly Fighter[], percent: number): string {
  for (const fighter of fighters) fighter.cz -= Math.min(fatigueOf(fighter.cz), percent);
  return fighters.map(({ uid, cz }) => `${uid}:${cz}`).join(',');
}
