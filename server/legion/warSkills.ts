import { Side } from '../../src/worldmap/cityRules';
import { attributesOf, POWER } from '../player/attributes';
import { isAtWar, sendCity, type WarSkills } from '../cities/cities';
import { on } from '../core/handlers';
import { hasRight, needLegion } from './legions';
import { fatigueOf } from '../../src/citywar/war/lineRules';
import { need } from '../core/Refusal';
import { row } from '../core/tables';
import { linesOf } from '../cities/cityBattles';
import { isInTruce, sideOf } from '../cities/warRules';
import { techOf, sendCounts, sendToWatchers, watchedCity } from '../cities/warReports';
import { levelOfSkill } from './legionSkills';

// Skills that legions and their members use during a city war

/** Kinds of skills: the remainder of `skilltype` divided by 3. */
const ATTACK_SKILL = 1;
const RESERVES_SKILL = 2;
const REST_SKILL = 0;
const noSkillsUsed = (): WarSkills => ({ uses: {}, own: {}, props: [], rest: '' });

on('ProtoFaction_FactionUseDayBuffReq', ({ id, factionSkill }, context) => {
  const { server, player } = context;
  const city = watchedCity(server, player);
  const legion = needLegion(context);
  const side = city && isAtWar(city) && !isInTruce(server, city) ? sideOf(server, legion, city) : Side.NONE;
  need(city && side);
  const legionSkills = city.skills?.[legion.uid] ?? noSkillsUsed();
  let buffId = id;
  if (factionSkill) {
    need(hasRight(legion, player, 'FactionSkill'), 601928);
    const level = levelOfSkill(server, legion, id);
    need(level?.CBuff && (legionSkills.uses[id] ?? 0) < level.onceUse, 110221);
    buffId = level.CBuff;
  } else need(!legionSkills.own[player.uid]?.split(',').includes(String(id)), 110221);
  const buff = row('CBUFF', buffId);
  need(buff && (factionSkill || buff.FactionSkill === 1));

  if (factionSkill) legionSkills.uses[id] = (legionSkills.uses[id] ?? 0) + 1;
  else legionSkills.own[player.uid] = [legionSkills.own[player.uid], id].filter(Boolean).join(',');
  city.skills = { ...city.skills, [legion.uid]: legionSkills };
  const [, share, count] = buff.prop.split('_').map(Number);
  const strMap: Record<string, string> = {};
  const kind = buff.skilltype % 3;
  if (kind === ATTACK_SKILL) legionSkills.props.push(buff.prop);
  if (kind === RESERVES_SKILL) {
    const before = new Set(linesOf(server, city).fighters);
    for (let i = 0; i < count; i++)
      city.troops.push({ player: player.uid, group: 0, side, power: attributesOf(player)[POWER] });
    const lines = linesOf(server, city);
    const added = lines.fighters.filter((one) => !before.has(one));
    strMap.addInfo = added.map(({ atLine }) => `${atLine + 1}:1`).join(',');
    sendCounts(server, city, lines, { isBuff: true });
    sendCity(server, city);
  }
  if (kind === REST_SKILL) {
    const rested = linesOf(server, city).fighters.filter(
      (one) => one.legion === legion.uid && (factionSkill || one.player === player.uid),
    );
    for (const one of rested) one.cz -= Math.min(fatigueOf(one.cz), share / 100);
    strMap.fatigueInfo = rested.map(({ uid, cz }) => `${uid}:${cz}`).join(',');
    legionSkills.rest = `${buffId}:${Number(legionSkills.rest.split(':')[1] ?? 0) + 1}`;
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
