import { payableSteps } from '../../src/core/payableSteps';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { clamp } from '../../src/engine/clamp';
import { qualityStar } from '../../src/hero/heroes/rules';
import {
  firstServerLevel,
  shownSkillLevel,
  SKILL_TOP,
  skillPrice,
  skillSteps,
} from '../../src/hero/heroes/skillLevels';
import { attributesOf, GOLD, LEVEL, VIP_LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf, countUpTo } from '../core/daily';
import { stagesWith } from '../campaign/campaign';
import { renewWhenChanged } from '../core/renewals';
import { bonusesFromOthers } from '../player/bonuses';
import { on } from '../core/handlers';
import {
  fatesOf,
  heroById,
  heroesOf,
  highestRank,
  newHero,
  qualityOf,
  openReached,
  skillStars,
  type Hero,
} from './heroes';
import { troopId, troopsOf } from '../troops/troops';
import type { Player } from '../core/Player';
import { learnsByTraining } from '../player/profile';
import { need } from '../core/Refusal';
import { canPay, give, HERO, ITEM, onReward, countInBag, pay, parseRewards, withStandIn } from '../player/rewards';
import { numberSetting, row, setting, table } from '../core/tables';
import { siteOf } from './tactics';
import { groupsOf, membersOf } from '../troops/groups';
import { saveTeam, teamOf, teamsOf } from './teams';
import { sharedBonuses, trainingRow } from './heroBonuses';
import { heroProps, HERO_ATTRIBUTES, STATIONED_ATTRIBUTES, heroRecord, heroStatus } from './heroRecords';
import { troopUpdate } from './troopRecords';

// Requests that raise a hero: his level, skills, training, rank, stars and quality. Also those that call a new hero for
// souls, choose the soldiers of a hero, and save teams. Other features send changed heroes with `sendHeroProps`.

const HIGHEST_STAR = 10;
const HIGHEST_QUALITY = 6;
/** `mode` of requests that raise more than one level. */
const AS_MANY_LEVELS_AS_POSSIBLE = 1;
const AS_MANY_SKILL_LEVELS_AS_POSSIBLE = 2;
/** Experience books, the smallest first. */
const EXPERIENCE_BOOKS = [20077, 20078, 20079, 20080];
/** Souls that can replace those of any hero, by the hero's quality. */
const COMMON_SOULS: Record<number, number> = { 3: 20501, 4: 20502, 5: 20503, 6: 20504 };

/** Entry of a list for this hero's quality. The first entry belongs to quality 2. */
export function byQuality(list: unknown, heroId: number): number {
  return Number(String(list ?? '').split(',')[Number(row('HERO', heroId)?.potential) - 2]) || 0;
}

/** Text in a column whose name is computed, such as the cost for a quality. */
function cellOf(tableRow: object | undefined, column: string): string {
  return String((tableRow as Record<string, unknown> | undefined)?.[column] ?? '');
}

export function heroOf(player: Player, uid: bigint): Hero {
  const hero = heroesOf(player)[String(uid)];
  need(hero);
  return hero;
}

/** Sends the power and the attributes of heroes. */
export function sendHeroProps(context: Context, changed: readonly Hero[]): void {
  const shared = sharedBonuses(context.player);
  context.push('ProtoHero_HeroUpdatePropReq', {
    heroProps: changed.map((hero) => heroProps(context.player, hero, shared)),
    propkey: [...HERO_ATTRIBUTES, ...STATIONED_ATTRIBUTES],
  });
}

/** What other players do can strengthen the player's heroes, for example the skills of his legion. */
renewWhenChanged(
  (context) => sendHeroProps(context, Object.values(heroesOf(context.player))),
  ({ player }) => bonusesFromOthers(player),
);

/** Sends whole hero records, for changes that `sendHeroProps` does not contain. */
export function sendHeroRecords(context: Context, changed: readonly Hero[]): void {
  const shared = sharedBonuses(context.player);
  context.push('ProtoHero_HeroUpdateInfoReq', {
    heroInfos: changed.map((hero) => heroRecord(context.player, hero, shared)),
    propkey: HERO_ATTRIBUTES,
    propskey: STATIONED_ATTRIBUTES,
  });
}

/** All heroes of the player and the bonds between them, for the login. */
on('ProtoHero_HeroGetHeroInfoReq', (_request, { player, now }) => {
  const heroes = Object.values(heroesOf(player));
  const shared = sharedBonuses(player);
  const { jobChanges, trainingItems } = dailyCountsOf(player, now);
  return {
    heroInfomap: Object.fromEntries(heroes.map((hero) => [hero.uid, heroRecord(player, hero, shared)])),
    heroYuanStr: Object.entries(fatesOf(player))
      .map(([id, level]) => `${id}_${level}`)
      .join(','),
    propkey: HERO_ATTRIBUTES,
    propskey: STATIONED_ATTRIBUTES,
    actHero: heroes.map((hero) => hero.id),
    changeJobTimes: jobChanges,
    upRankCount: trainingItems,
  };
});

// Hero levels

interface Books {
  id: number;
  /** Experience in each of these books. */
  exp: number;
  left: number;
  used: number;
}

/** Uses up books, the smallest first, until the missing experience is reached. Returns the experience gained. */
function useBooks(allBooks: readonly Books[], missingExp: number): number {
  let gainedExp = 0;
  for (const books of allBooks) {
    const count = clamp(Math.ceil((missingExp - gainedExp) / books.exp), 0, books.left);
    books.left -= count;
    books.used += count;
    gainedExp += count * books.exp;
  }
  return gainedExp;
}

/** The level and experience that a hero or troop type reaches with these books, up to the level `goal`. */
function raisedBy(
  books: readonly Books[],
  { level, exp }: { level: number; exp: number },
  levelTable: 'HEROLV' | 'ARMYLV',
  goal: number,
) {
  while (level < goal) {
    const neededExp = Number(row(levelTable, level + 1)?.exp);
    exp += useBooks(books, neededExp - exp);
    const isReached = exp >= neededExp;
    if (!isReached) break;
    exp -= neededExp;
    level++;
  }
  return { level, exp };
}

/**
 * Raises a hero or troop type to the next level, or with `asManyAsPossible` to the highest possible one. Uses up the
 * player's experience books. Surplus experience counts towards the following level.
 */
export function useExperienceBooks(
  context: Context,
  unit: { level: number; exp: number },
  levelTable: 'HEROLV' | 'ARMYLV',
  asManyAsPossible: boolean,
): void {
  const { player } = context;
  const books = EXPERIENCE_BOOKS.map((id): Books => {
    return { id, exp: Number(row('ITEM', id)?.data), left: countInBag(player, id), used: 0 };
  });
  // No hero and no troop type can have a higher level than the player.
  const highestLevel = attributesOf(player)[LEVEL];
  need(unit.level < highestLevel, Text.PLAYER_LEVEL_FIRST);
  const goal = asManyAsPossible ? highestLevel : unit.level + 1;
  const { level, exp } = raisedBy(books, unit, levelTable, goal);
  const costs = books.filter(({ used }) => used).map(({ id, used }) => `${ITEM}:${id}:${used}`);
  // Surplus experience may be enough for a level without any book.
  need(costs.length || level > unit.level, Text.NOT_ENOUGH);
  pay(context, costs.join(','));
  unit.level = level;
  unit.exp = exp;
}

on('ProtoHero_HeroUseItemUpLvReq', ({ heroUid, mode }, context) => {
  const hero = heroOf(context.player, heroUid);
  useExperienceBooks(context, hero, 'HEROLV', mode === AS_MANY_LEVELS_AS_POSSIBLE);
  sendHeroProps(context, [hero]);
  return { heroUid, lv: hero.level, exp: hero.exp };
});

// Skill levels

const priceAt = (hero: Hero, level: number): string => cellOf(row('SKILLLV', level), `cost${qualityOf(hero)}`);

/**
 * Cost of raising a skill to the level `shown`, which players see. The server divides each such level into five smaller
 * ones: `counted` is the present one.
 */
function skillCost(hero: Hero, shown: number, counted: number): string {
  const { item, count } = skillPrice(shown, counted, (level) => priceAt(hero, Math.min(level, table('HEROLV').size)));
  return `${ITEM}:${item}:${count}`;
}

/**
 * Cost of raising a skill to the level `shown`. If heroes learn by training, it is a single price of the table, not a
 * sum.
 */
const stepCost = (player: Player, hero: Hero, shown: number, counted: number): string =>
  learnsByTraining(player)
    ? priceAt(hero, Math.min(firstServerLevel(shown), SKILL_TOP))
    : skillCost(hero, shown, counted);

/**
 * Items spent on a hero's skills. Worlds of older versions have not saved them, so they are computed from the present
 * prices.
 */
export function paidForSkills(hero: Hero): Record<number, number> {
  if (hero.paidForSkills) return hero.paidForSkills;
  const paid: Record<number, number> = (hero.paidForSkills = {});
  for (const counted of hero.skills)
    for (let shown = 2; shown <= shownSkillLevel(counted); shown++)
      addPaid(paid, skillCost(hero, shown, firstServerLevel(shown - 1)));
  return paid;
}

function addPaid(paid: Record<number, number>, cost: string): void {
  for (const { id, count } of parseRewards(cost)) paid[id] = (paid[id] ?? 0) + count;
}

/** The next levels of the skill in this place that the hero's own level allows, with their costs. */
function nextSkillLevels(player: Player, hero: Hero, place: number) {
  // The server divides each level that players see (`shownLevel`) into five smaller ones.
  const steps = skillSteps(hero.skills[place], hero.level, (shownLevel, serverLevel) =>
    stepCost(player, hero, shownLevel, serverLevel),
  );
  return steps.map((step) => ({ ...step, place }));
}

/**
 * Raises the skills in these places one after another, by up to `mostLevels` each, as far as the player can pay.
 * Returns their new levels by place. There, places are counted from 1.
 */
function raiseSkills(
  context: Context,
  hero: Hero,
  places: readonly number[],
  mostLevels = Infinity,
): Record<string, number> {
  const { player } = context;
  const stepsBySkill = places.map((place) => nextSkillLevels(player, hero, place).slice(0, mostLevels));
  need(stepsBySkill.flat().length, Text.HERO_LEVEL_FIRST);
  const steps = payableSteps(stepsBySkill, (id) => countInBag(player, id));
  need(steps.length, Text.NOT_ENOUGH);
  // When the hero is reset to level 1, the player gets back what the skills have cost.
  const paid = paidForSkills(hero);
  for (const { cost } of steps) addPaid(paid, cost);
  pay(context, steps.map(({ cost }) => cost).join(','));
  for (const { place, level } of steps) hero.skills[place] = level;
  return Object.fromEntries(steps.map(({ place, level }) => [place + 1, level]));
}

/** Raises one skill by one level, or as far as the player can pay. */
on('ProtoHero_HeroUpSkillReq', ({ heroUid, site, mode }, context) => {
  const hero = heroOf(context.player, heroUid);
  raiseSkills(context, hero, [site - 1], mode === AS_MANY_SKILL_LEVELS_AS_POSSIBLE ? Infinity : 1);
  return { heroUid, site, lv: hero.skills[site - 1] };
});

on('ProtoHero_HeroOneKeyUpSkillReq', ({ heroUid }, context) => {
  const hero = heroOf(context.player, heroUid);
  return { heroUid, lvMap: raiseSkills(context, hero, [...hero.skills.keys()]) };
});

// Training and ranks

/**
 * Fills these training slots of the hero with items, as far as the player can pay and the hero's level allows it. When
 * all four slots are filled, the hero can reach the next rank.
 */
function train(context: Context, hero: Hero, slots: readonly number[]): void {
  need(hero.rank < highestRank(), Text.HIGHEST_LEVEL);
  const training = currentTraining(hero);
  const openSlots = slots.filter((slot) => {
    const isFilled = !!hero.trained[slot - 1];
    return !isFilled && hero.level >= Number(cellOf(training, `lv${slot}`));
  });
  need(openSlots.length, Text.HERO_LEVEL_FIRST);
  let newlyFilled = 0;
  for (const slot of openSlots) {
    const cost = cellOf(training, `item${slot}`);
    if (!canPay(context.player, cost)) continue;
    pay(context, cost);
    hero.trained[slot - 1] = 1;
    newlyFilled++;
  }
  need(newlyFilled, Text.NOT_ENOUGH);
  sendHeroProps(context, [hero]);
}

const currentTraining = ({ id, rank }: Hero) => trainingRow(row('HERO', id)?.job, rank);

function slotsOf(hero: Hero) {
  const [equ1Valid, equ2Valid, equ3Valid, equ4Valid] = hero.trained;
  return { equ1Valid, equ2Valid, equ3Valid, equ4Valid };
}

on('ProtoHero_HeroTrainReq', ({ heroUid, site }, context) => {
  const hero = heroOf(context.player, heroUid);
  train(context, hero, [site]);
  return { heroUid, slots: slotsOf(hero) };
});

on('ProtoHero_HeroOneKeyTrainReq', ({ heroUid }, context) => {
  const hero = heroOf(context.player, heroUid);
  train(context, hero, [1, 2, 3, 4]);
  return { heroUid, slots: slotsOf(hero) };
});

/** Raises a hero who has filled all training slots to the next rank, where the slots are empty again. */
on('ProtoHero_HeroUpRankReq', ({ heroUid }, context) => {
  const hero = heroOf(context.player, heroUid);
  need(hero.rank < highestRank(), Text.HIGHEST_LEVEL);
  need(hero.trained.every(Boolean));
  pay(context, cellOf(row('HEROUPGRADE', hero.rank + 1), 'cost'));
  hero.rank++;
  hero.trained = [0, 0, 0, 0];
  const openedSkills = learnsByTraining(context.player) ? skillsOpenedAt(hero, hero.rank) : NO_SKILL;
  openReached(context.player, hero);
  sendHeroProps(context, [hero]);
  return { ...openedSkills, upRankCount: dailyCountsOf(context.player, context.now).trainingItems };
});

/**
 * Buys for gold the items that a training slot still needs. The price is that of the stage sweeps that would drop these
 * items.
 */
on('ProtoHero_BuyHeroTrainReq', ({ heroUid, site, instId }, context) => {
  const { player, now } = context;
  const hero = heroOf(player, heroUid);
  const [neededItem] = parseRewards(cellOf(currentTraining(hero), `item${site}`));
  const missing = neededItem ? neededItem.count - countInBag(player, neededItem.id) : 0;
  need(missing > 0);
  const [stage] = stagesWith(player, neededItem.id);
  // Refuses if the player saw the price of another stage.
  need(stage?.id === instId);
  const mostPurchases = Number(row('VIP', attributesOf(player)[VIP_LEVEL])?.buyHeroTrain);
  need(countUpTo(dailyCountsOf(player, now), 'trainingItems', mostPurchases), Text.NO_PURCHASE_LEFT);
  const sweeps = Math.ceil(missing / stage.drops);
  pay(context, `${ITEM}:${GOLD}:${Math.ceil(sweeps * numberSetting(Setting.GOLD_PER_SWEEP))}`);
  give(context, `${ITEM}:${neededItem.id}:${missing}`);
});

// Stars and quality

/**
 * Heroes whose attributes depend on this hero's stars and quality: all heroes while he serves in a tactic, otherwise
 * himself.
 */
const heroesAffectedBy = (player: Player, hero: Hero): Hero[] =>
  siteOf(player, hero.uid) ? Object.values(heroesOf(player)) : [hero];

/** Takes the hero's own souls first. Common souls of his quality replace missing ones. */
export function soulCost(player: Player, heroId: number, count: number): string {
  const { needSoul, potential } = row('HERO', heroId)!;
  return withStandIn(player, needSoul, COMMON_SOULS[potential] ?? COMMON_SOULS[3], count);
}

const NO_SKILL = { openSkill: 0, openSkillS: 0 };

/** Places, counted from 1, of the skills that open at this star or rank; 0 for none. */
function skillsOpenedAt(hero: Hero, reached: number): typeof NO_SKILL {
  const [openSkill = 0, openSkillS = 0] = skillStars(hero.id).map((steps) => steps.indexOf(reached) + 1);
  return { openSkill, openSkillS };
}

on('ProtoHero_HeroUpStarReq', ({ heroUid, star }, context) => {
  const hero = heroOf(context.player, heroUid);
  need(hero.star < HIGHEST_STAR, Text.HIGHEST_LEVEL);
  need(star === hero.star + 1);
  const nextStar = row('HEROSTAR', star);
  const souls = soulCost(context.player, hero.id, byQuality(nextStar?.count, hero.id));
  const silver = cellOf(nextStar, `cost${row('HERO', hero.id)?.potential}`);
  pay(context, [souls, silver].filter(Boolean).join(','));
  hero.star = star;
  const openedSkills = learnsByTraining(context.player) ? NO_SKILL : skillsOpenedAt(hero, star);
  openReached(context.player, hero);
  sendHeroProps(context, heroesAffectedBy(context.player, hero));
  return { heroUid, star, ...openedSkills };
});

on('ProtoHero_HeroUpgradeQualityReq', ({ heroUid }, context) => {
  const hero = heroOf(context.player, heroUid);
  const quality = qualityOf(hero);
  need(quality < HIGHEST_QUALITY, Text.HIGHEST_LEVEL);
  need(hero.star >= qualityStar(setting(Setting.QUALITY_STARS), quality));
  const { potential: firstQuality, qualityupcost } = row('HERO', hero.id)!;
  pay(context, qualityupcost.split('|')[quality - firstQuality]);
  // Worlds of older versions have not saved what the skills cost. Compute that now, because the prices rise with the
  // new quality.
  paidForSkills(hero);
  hero.quality = quality + 1;
  sendHeroRecords(context, heroesAffectedBy(context.player, hero));
  return { heroUid };
});

// New heroes

/** Calls a hero whom the player does not have yet, for souls of this hero. */
on('ProtoHero_HeroCompositeReq', ({ heroDefId }, context) => {
  const template = row('HERO', heroDefId);
  need(template && !heroById(context.player, heroDefId));
  pay(context, `${ITEM}:${template.needSoul}:${byQuality(row('HEROSTAR', template.star)?.active, heroDefId)}`);
  give(context, `${HERO}:${heroDefId}:1`);
  return { heroDefId };
});

/** Gives a hero. If the player already has him, he gets souls of the hero instead. */
onReward(HERO, (context, id) => {
  const { player } = context;
  const existing = heroById(player, id);
  // Send this before the hero's record: the client recognises a new hero by having no record of him.
  context.push('ProtoHero_HeroNewHeroReq', { heroDefId: id, haveGot: existing ? 1 : 0 });
  if (existing) {
    const template = row('HERO', id)!;
    give(context, `${ITEM}:${template.needSoul}:${byQuality(row('HEROSTAR', template.star)?.backNum, id)}`);
    return;
  }
  const hero = newHero(player, heroesOf(player), id);
  sendHeroRecords(context, [hero]);
  if (hero.troop) context.push('ProtoBarracks_BarracksUpdateSoldierReq', troopUpdate(player, [hero.troop]));
});

// Troop types that heroes lead

/**
 * Gives a troop type to a hero, or with 0 takes away the one that he leads. If another hero leads the new one, the two
 * heroes exchange theirs. Returns this other hero, and the new status of each changed hero by his uid.
 */
function assignTroop(
  context: Context,
  hero: Hero,
  troop: number,
): { previousLeader?: Hero; heroStatus: Record<string, string> } {
  const { player } = context;
  const previousTroop = hero.troop;
  const others = Object.values(heroesOf(player)).filter((other) => other !== hero);
  const previousLeader = troop ? others.find((other) => other.troop === troop) : undefined;
  if (previousLeader) previousLeader.troop = previousTroop;
  hero.troop = troop;
  const changedTroops = [...new Set([previousTroop, troop])].filter(Boolean);
  if (changedTroops.length) context.push('ProtoBarracks_BarracksUpdateSoldierReq', troopUpdate(player, changedTroops));
  const changedHeroes = previousLeader ? [hero, previousLeader] : [hero];
  sendHeroProps(context, changedHeroes);
  return {
    previousLeader,
    heroStatus: Object.fromEntries(changedHeroes.map((changed) => [changed.uid, heroStatus(player, changed)])),
  };
}

/** The player gives a troop type to a hero, or takes it away (`armyUid` 0). */
on('ProtoHero_HeroBindArmyReq', ({ heroUid, armyUid }, context) => {
  const { player } = context;
  const hero = heroOf(player, heroUid);
  const troop = armyUid ? troopId(player, Number(armyUid)) : 0;
  need(!troop || troopsOf(player)[troop]);
  const { previousLeader, heroStatus } = assignTroop(context, hero, troop);
  return { newHeroUid: heroUid, newArmyUid: armyUid, oldHeroUid: previousLeader?.uid ?? 0, heroStatus };
});

/** Saves the player's team for a battle type. */
on('ProtoCampaign_CampaignBatsetupReq', ({ type, heroStr }, context) => {
  const previousTeam = teamOf(context.player, type);
  const team = saveTeam(context, type, heroStr);
  passTroopsOn(context, membersOf(previousTeam), membersOf(team));
  return { type, heroStr: team };
});

/**
 * Gives the troops of heroes who have left a team to members without troops. Heroes who still belong to any team or
 * group keep theirs. Called after the new `team` was saved. Teams are lists of hero uids.
 */
function passTroopsOn(context: Context, previousTeam: readonly string[], team: readonly string[]): void {
  const { player } = context;
  const heroes = heroesOf(player);
  const groups = Object.values(groupsOf(player).all).map((group) => group.heroes);
  const heroesInTeams = new Set([...Object.values(teamsOf(player)), ...groups].flatMap(membersOf));
  const idleLeaders = previousTeam.filter((uid) => heroes[uid]?.troop && !heroesInTeams.has(uid));
  for (const uid of team) {
    const member = heroes[uid];
    if (member.troop || !idleLeaders.length) continue;
    const { troop } = heroes[idleLeaders.shift()!];
    const { heroStatus } = assignTroop(context, member, troop);
    context.push('ProtoHero_HeroUpdateStatusReq', { heroStatus });
  }
}
