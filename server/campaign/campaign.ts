import type { NpcTeam } from '../../src/battle/rules';
import type { BattleSetup } from '../../src/battle/sim/types';
import { DAY } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { compareStages, type ItemStage } from '../../src/hero/heroes/rules';
import {
  cityOfStage,
  heroFightId,
  REPEATED_STAGE_PAY,
  placeOfStage,
  rowsFrom,
  stageId,
  SOLDIERS_FACTOR,
} from '../../src/worldmap/rules';
import { attributesOf, EXPERIENCE, FOOD, LEVEL, SILVER, VIP_LEVEL } from '../player/attributes';
import { onBattle, openStage } from '../battle/battles';
import type { Context } from '../core/Context';
import { dailyCountsOf, countUpTo } from '../core/daily';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { MailKind, sendMail } from '../social/mails';
import { give, countInBag, ITEM, pay, parseRewards, multiplyRewards, mergeRewards } from '../player/rewards';
import { onSign } from '../player/signs';
import { memoize, numberSetting, row, type Row, table } from '../core/tables';
import { feedTeam } from '../heroes/teams';
import { translate } from '../core/translation';

const MAIN_LINE = 100;
/** Share of their strength that besieged defenders lose each day, and the most that they can lose. */
const WEAKENED_A_DAY = 0.16;
const MOST_WEAKENED = 0.6;
const HERO_STAGE = 105;
const MOST_SWEEPS = 1000;
/** Items that raise reputation and military rank. */
const PRAISE_ITEM = 20091;
const MEDAL_ITEM = 20092;
const SKILL_BOOK = 20024;
/** A book that gives a hero 500 experience. */
const MANUAL = 20078;

interface City {
  stars: number[];
  heroStars: number[];
  passedAt: number;
  taken: string[];
  step: boolean;
  /** Whether the city's ruler has spoken to the player before the last battle. */
  greeted?: boolean;
  /** Server time of the player's first defeat in this city. */
  besieged?: number;
}

const stageCount = memoize((city: number) => rowsFrom(stageId(city, 1), (id) => row('FBCITY', id)).length);
const heroFightCount = (city: number) => rowsFrom(heroFightId(city, 1), (id) => row('FBCITYHERO', id)).length;

function citiesOf(player: Player): Record<string, City> {
  return player.slice('campaign', () => ({}));
}

function cityRecord(player: Player, id: number): City {
  return (citiesOf(player)[id] ??= {
    stars: [],
    heroStars: [],
    passedAt: 0,
    taken: [],
    step: false,
  });
}

/**
 * How often the player has visited the hero of a city today, free of charge and for a price. `add` counts further
 * visits.
 */
function visitsOf({ player, now }: Context, city: number | string) {
  const counts = dailyCountsOf(player, now);
  const freeKey = `freeVisits${city}`;
  const paidKey = `visits${city}`;
  return {
    free: counts[freeKey] ?? 0,
    paid: counts[paidKey] ?? 0,
    add(newFree: number, newPaid: number): void {
      this.free += newFree;
      this.paid += newPaid;
      counts[freeKey] = this.free;
      counts[paidKey] = this.paid;
    },
  };
}

const isCleared = (player: Player, id: number) => id < 1 || (citiesOf(player)[id]?.stars.length ?? 0) >= stageCount(id);

/**
 * Hero stages (additional battles of a campaign city) that drop an item. If players buy the item for gold, the first of
 * these stages determines its price.
 */
export function stagesWith(player: Player, itemId: number): ItemStage[] {
  return [...table('FBCITYHERO').values()]
    .flatMap(({ id, rewards_show1: drops, battleFood }) => {
      const drop = parseRewards(drops).find((reward) => reward.id === itemId);
      if (!drop) return [];
      const cityID = cityOfStage(id);
      const place = placeOfStage(id);
      return {
        id,
        cityID,
        instanceID: place + 1,
        food: Math.max(1, battleFood),
        drops: drop.count,
        isLocked: !isCleared(player, cityID),
        stars: citiesOf(player)[cityID]?.heroStars[place] ?? 0,
      };
    })
    .sort(compareStages);
}

/**
 * Number of campaign cities in which the player has won all stages except the hero stages, counted from the first city
 * up to the first unfinished one.
 */
export function countClearedCities(player: Player): number {
  let count = 0;
  while (stageCount(count + 1) && isCleared(player, count + 1)) count++;
  return count;
}

const starRewardsOf = (id: number) => splitList(row('CITY', id)?.starRewards, ';').map((tier) => tier.split('|'));
const totalStars = (city: City) => city.stars.reduce((sum, stars) => sum + stars, 0);

on('ProtoInstance_InstanceGetInstInfoReq', (_request, context) => ({
  instInfoMap: Object.fromEntries(
    Object.entries(citiesOf(context.player)).map(([id, city]) => [
      id,
      {
        cityId: Number(id),
        commStar: city.stars,
        ordinaryStar: city.heroStars,
        passValid: isCleared(context.player, Number(id)),
        passHeroValid: city.heroStars.length > 0 && city.heroStars.length >= heroFightCount(Number(id)),
        baifangTimes: visitsOf(context, id).paid,
        freeTimes: visitsOf(context, id).free,
        passtime: city.passedAt,
        stepReward: city.step,
        starRewards: starRewardsOf(Number(id))
          .map((_, i) => city.taken[i] ?? '0')
          .join(','),
      },
    ]),
  ),
  instlose: campaignDefeats(context.player).count,
}));

/** How often the player has lost in the campaign. After the first defeat, the client shows how to become stronger. */
const campaignDefeats = (player: Player) => player.slice('campaignLost', () => ({ count: 0 }));

/**
 * Refuses to fight a stage that is not open for the player. Each city has stages of the main line, which must be won in
 * order, and hero stages, which open after them.
 */
function needStage(player: Player, type: number, stage: number): void {
  const isOpenStage = type === MAIN_LINE ? isMainLineStageOpen(player, stage) : isHeroStageOpen(player, stage);
  need(isOpenStage, Text.STAGES_BEFORE_FIRST);
}

/**
 * Whether the player may fight a stage of the main line: the next one, or one that he has already won. A new city also
 * needs a player level.
 */
function isMainLineStageOpen(player: Player, stage: number): boolean {
  const cityId = cityOfStage(stage);
  const template = row('CITY', cityId);
  if (!template || !row('FBCITY', stage) || !isCleared(player, cityId - 1)) return false;
  const wonStages = citiesOf(player)[cityId]?.stars.length ?? 0;
  const hasBegunCity = wonStages > 0;
  return placeOfStage(stage) <= wonStages && (hasBegunCity || attributesOf(player)[LEVEL] >= template.openlv);
}

/**
 * Whether the player may fight a hero stage: only the next one. Those that he has won can only be swept (won again
 * without a battle).
 */
function isHeroStageOpen(player: Player, stage: number): boolean {
  const cityId = cityOfStage(stage);
  if (!row('CITY', cityId) || !row('FBCITYHERO', stage) || !isCleared(player, cityId)) return false;
  const wonStages = citiesOf(player)[cityId]?.heroStars.length ?? 0;
  return placeOfStage(stage) === wonStages;
}

/**
 * Remaining share of the defenders' strength. It falls during a siege, so that every player can take the city some day.
 */
function strengthLeft({ player, now }: Context, city: number): number {
  const { besieged } = cityRecord(player, city);
  return besieged && !isCleared(player, city)
    ? 1 - Math.min(MOST_WEAKENED, (WEAKENED_A_DAY * (now - besieged)) / DAY)
    : 1;
}

/**
 * Begins the siege of a city after the player's first defeat there, and explains it to him by mail. The defenders of a
 * besieged city become weaker every day.
 */
function besiege({ server, player, now }: Context, id: number): void {
  const city = cityRecord(player, id);
  if (city.besieged || isCleared(player, id)) return;
  city.besieged = now;
  const { name } = row('CITY', id)!;
  sendMail(server, player, {
    kind: MailKind.SYSTEM,
    title: translate('The siege of {s1}', name),
    text: translate(
      '{s1} has held, my lord, but our men have closed its roads. Its defenders will be weaker with every day, until it falls.',
      name,
    ),
    sender: translate('Your captains'),
  });
}

/** Levels that the defenders of a city are above those of the previous city. */
const LEVELS_PER_CITY = 2;
const MOST_HEROES_IN_TEAM = 5;

/**
 * Number of defenders of a stage. Later stages have more power, but it is shared by more heroes, which makes it easier to
 * beat.
 */
const heroCountOf = (city: number, placeInCity: number) =>
  Math.min(MOST_HEROES_IN_TEAM, 2 + city + Math.floor(placeInCity / 2));

/** Defenders of a stage: a random team led by the hero that the stage shows, or else by the hero of its city. */
export function defendersOf(id: number, power: number): NpcTeam {
  const city = cityOfStage(id);
  return {
    stage: String(id),
    level: LEVELS_PER_CITY * city,
    power,
    chief: (row('FBCITY', id)?.Img ?? row('CITY', city)?.heroId) || undefined,
    heroes: heroCountOf(city, placeOfStage(id)),
  };
}
/** Power of the heroes and soldiers who defend a stage. The longer its city is besieged, the weaker they are. */
function defendersPower(context: Context, stage: Row<'FBCITY'> | Row<'FBCITYHERO'>, city: number): number {
  // `power_show` is the power of the heroes alone, as players see it; `strength` is a percentage.
  return (stage.strength / 100) * SOLDIERS_FACTOR * stage.power_show * strengthLeft(context, city);
}

/** Begins the battle of a campaign stage, and takes the food that it costs. */
function openCampaignBattle(type: number, context: Context, stageId: number) {
  const { player } = context;
  needStage(player, type, stageId);
  const isMainLine = type === MAIN_LINE;
  const stage = isMainLine ? row('FBCITY', stageId)! : row('FBCITYHERO', stageId)!;
  const city = cityOfStage(stageId);
  feedTeam(context, type);
  const defenders = defendersOf(stageId, defendersPower(context, stage, city));
  // The client presents the city's ruler before the battle of the last stage, until the player has won it.
  const isLastStage = placeOfStage(stageId) === stageCount(city) - 1;
  const presentsLeaders = isMainLine && isLastStage && !isCleared(player, city);
  const setup = openStage(player, type, stageId, defenders, { mapId: landscapeOf(city), presentsLeaders });
  if (isMainLine) addConversation(player, stageId, setup);
  return setup;
}

/** The map on which battles in a city are fought. Cities without a landscape of their own use the first one. */
const landscapeOf = (city: number) => (row('BATTLEMAP', city) ? city : 1);

/** Lets the battle begin with the conversation of its stage, if there is one. The player sees only one in each city. */
function addConversation(player: Player, stageId: number, setup: BattleSetup): void {
  const { lan_1: conversation } = row('FBCITY', stageId)!;
  const city = cityRecord(player, cityOfStage(stageId));
  if (!conversation || city.greeted) return;
  city.greeted = true;
  setup.groupInfo!.atkLanArr = [conversation];
}

/**
 * Whether a victory is rewarded: it brings a new star, or it is one of the first repeated victories of the day.
 * Otherwise players could earn without limit by fighting automatically.
 */
function isRewarded({ player, now }: Context, stage: number, stars: number): boolean {
  const before = citiesOf(player)[cityOfStage(stage)]?.stars[placeOfStage(stage)] ?? 0;
  return stars > before || countUpTo(dailyCountsOf(player, now), 'wonAgain', REPEATED_STAGE_PAY.times);
}

/**
 * Rewards of a stage on the main line, as reward text. Later cities and later stages give more. A repeated victory gives
 * only a `share` of them. The stages of a city together give enough experience for the level that opens the next city.
 */
function mainLineDrops(city: number, place: number, share: number): string {
  return [
    [EXPERIENCE, 300 + 200 * city + 8 * city ** 2 + 20 * place],
    [SILVER, 600 + 300 * city],
    [FOOD, 300 + 120 * city],
    [PRAISE_ITEM, 1 + city],
    [MEDAL_ITEM, 1 + city],
    [SKILL_BOOK, 8 + 4 * city],
    [MANUAL, 2 + 6 * city],
  ]
    .map(([id, count]) => [id, Math.floor(count * share)])
    .flatMap(([id, count]) => (count ? `${ITEM}:${id}:${count}` : []))
    .join(',');
}

/**
 * Saves the stars that the player has won in a hero stage, and returns the rewards. The first victory has other rewards
 * than later ones.
 */
function saveHeroStageVictory(player: Player, stage: number, stars: number): string {
  const place = placeOfStage(stage);
  const { heroStars } = cityRecord(player, cityOfStage(stage));
  const isFirstVictory = !heroStars[place];
  heroStars[place] = stars;
  const template = row('FBCITYHERO', stage);
  return (isFirstVictory ? template?.rewards_show : template?.rewards_show1) ?? '';
}

/** Saves the player's best stars in a stage of the main line, and returns the rewards of this victory. */
function saveMainLineVictory(context: Context, stage: number, stars: number): string {
  const cityId = cityOfStage(stage);
  const place = placeOfStage(stage);
  const { stars: bestStars } = cityRecord(context.player, cityId);
  const isFirstVictory = !bestStars[place];
  bestStars[place] = Math.max(bestStars[place] ?? 0, stars);
  rewardClearedCity(context, cityId);
  if (!isFirstVictory) return mainLineDrops(cityId, place, REPEATED_STAGE_PAY.percent / 100);
  const { ext_rewards2: firstVictoryReward } = row('FBCITY', stage)!;
  return mergeRewards([mainLineDrops(cityId, place, 1), firstVictoryReward]);
}

/** Gives the reward for a whole city, once, when the player has won all its stages of the main line. */
function rewardClearedCity(context: Context, cityId: number): void {
  const city = cityRecord(context.player, cityId);
  const isNewlyCleared = !city.passedAt && isCleared(context.player, cityId);
  if (!isNewlyCleared) return;
  city.passedAt = context.now;
  give(context, row('CITY', cityId)?.ext_rewards ?? '');
}

for (const type of [MAIN_LINE, HERO_STAGE])
  onBattle(type, {
    // A hero stage costs food, so a battle that the player leaves is decided without him.
    isBinding: type === HERO_STAGE,
    open: (context, instId) => openCampaignBattle(type, context, instId),
    /** Rewards a victory. After a defeat, the player's men besiege the city, so that its defenders become weaker. */
    end(context, { instId: stage, stars }) {
      const isLost = !stars;
      if (isLost) {
        campaignDefeats(context.player).count++;
        besiege(context, cityOfStage(stage));
        return {};
      }
      const isMainLine = type === MAIN_LINE;
      // A repeated victory without a reward does not count for tasks either.
      if (isMainLine && !isRewarded(context, stage, stars)) return { isUncounted: true };
      const dropStr = isMainLine
        ? saveMainLineVictory(context, stage, stars)
        : saveHeroStageVictory(context.player, stage, stars);
      give(context, dropStr);
      return { dropStr };
    },
  });

on('ProtoInstance_InstanceGetStarRewardReq', ({ cityId, pos }, context) => {
  const city = citiesOf(context.player)[cityId];
  const open = starRewardsOf(cityId).flatMap(([stars, reward], i) =>
    city && city.taken[i] !== '1' && totalStars(city) >= Number(stars) && (pos === -1 || pos === i)
      ? [{ i, reward }]
      : [],
  );
  need(city && open.length);
  for (const { i } of open) city.taken[i] = '1';
  const reward = mergeRewards(open.map((tier) => tier.reward));
  give(context, reward);
  return { cityId, pos, reward };
});

on('ProtoInstance_InstanceGetStepRewardReq', ({ cityId }, context) => {
  const reward = row('CITY', cityId)?.Mutirewards ?? '';
  need(reward && isCleared(context.player, cityId) && !citiesOf(context.player)[cityId]?.step);
  cityRecord(context.player, cityId).step = true;
  give(context, reward);
  return { cityId, reward };
});

on('ProtoInstance_InstanceVisitReq', ({ cityId, visitnum }, context) => {
  const { player } = context;
  const template = row('CITY', cityId);
  const hero = row('HERO', template?.heroId ?? 0);
  const city = citiesOf(player)[cityId];
  need(hero && city && city.heroStars.length >= heroFightCount(cityId), Text.STAGES_BEFORE_FIRST);
  const visits = visitsOf(context, cityId);
  const free = Math.min(visitnum, (template?.freetime ?? 0) - visits.free);
  const allowance = (row('VIP', attributesOf(player)[VIP_LEVEL])?.visitTimes ?? 0) - visits.paid;
  const paid = Math.min(visitnum - free, allowance);
  need(free + paid > 0, Text.STAGES_BEFORE_FIRST);
  const [type, item, count] = hero.visitNum.split(':').map(Number);
  if (paid) pay(context, `${type}:${item}:${count * paid}`);
  visits.add(free, paid);
  give(context, `3:${hero.needSoul}:${free + paid}`);
  return { visitnum: visits.paid, freenum: visits.free };
});

/**
 * Sweeps a hero stage (wins it again without a battle) as often as the player's food allows. If the request names an
 * item, sweeping ends when enough of it has dropped.
 */
on('ProtoInstance_InstanceMopupInstReq', ({ instId, num, itemInfo }, context) => {
  const { player } = context;
  const stage = row('FBCITYHERO', instId);
  need(
    stage && num > 0 && citiesOf(player)[cityOfStage(instId)]?.heroStars[placeOfStage(instId)],
    Text.STAGES_BEFORE_FIRST,
  );
  const drop = parseRewards(stage.rewards_show1);
  const [item, missing] = itemInfo.split(':').map(Number);
  const each = drop.find((piece) => piece.id === item)?.count ?? 0;
  const food = stage.battleFood;
  const count = Math.min(
    num,
    Math.floor(countInBag(player, FOOD) / food),
    each ? Math.ceil(missing / each) : MOST_SWEEPS,
    MOST_SWEEPS,
  );
  need(count > 0, Text.NOT_ENOUGH);
  pay(context, `3:${FOOD}:${food * count}`);
  give(context, drop.map((piece) => `${piece.type}:${piece.id}:${piece.count * count}`).join(','));
  return { dropStr: Array.from({ length: count }, () => stage.rewards_show1) };
});

/**
 * Gives the bonus of a city whose stages are all won. An empty `value` claims the bonuses of all such cities that are
 * ready.
 */
onSign('cityPass', (value, { player, now }, signs) => {
  const longest = numberSetting(Setting.LONGEST_CITY_BONUS);
  const bonuses: string[] = [];
  for (const [id, city] of table('CITY')) {
    const since = Number(signs[`cityPass_${id}`] ?? 0);
    const passed = now - since;
    if (
      !city.citybonus ||
      (value && Number(value) !== Number(id)) ||
      !isCleared(player, Number(id)) ||
      passed < city.bonuscd
    )
      continue;
    bonuses.push(multiplyRewards(city.citybonus, since ? Math.floor(Math.min(passed, longest) / city.bonuscd) : 1));
    // Keep the time that has already passed towards the next bonus.
    signs[`cityPass_${id}`] = String(since && passed < longest ? now - (passed % city.bonuscd) : now);
  }
  need(bonuses.length, Text.STAGES_BEFORE_FIRST);
  return mergeRewards(bonuses);
});

/**
 * Developer command: wins all stages of the earlier cities and the first `place` stages of city `cityId`, with three
 * stars each.
 */
export function openStages(player: Player, cityId: number, place: number): void {
  need(stageCount(cityId) >= place);
  for (let id = 1; id <= cityId; id++)
    cityRecord(player, id).stars = Array(id < cityId ? stageCount(id) : place).fill(3);
}
