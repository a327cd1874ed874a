import type { NpcTeam } from '../../src/battle/rules';
import { DAY } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { cityOfStage, REPEATED_STAGE_PAY, placeOfStage, SOLDIERS_FACTOR } from '../../src/worldmap/rules';
import { attributesOf, EXPERIENCE, FOOD, LEVEL, SILVER } from '../player/attributes';
import { onBattle } from '../battle/battles';
import type { Context } from '../core/Context';
import { dailyCountsOf, countUpTo } from '../core/daily';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { MailKind, sendMail } from '../social/mails';
import { give, ITEM, mergeRewards } from '../player/rewards';
import { row } from '../core/tables';
import { feedTeam } from '../heroes/teams';
import { translate } from '../core/translation';
import { isCleared, citiesOf, cityRecord, stageCount, campaignDefeats } from './campaign';
import { openStage } from '../battle/battleSetup';

// Battles in the cities of the campaign. Each city has stages of the main line, which must be won in order, and hero
// stages, which open after them. When the player is defeated, his men besiege the city, and its defenders become weaker
// every day.

const MAIN_LINE = 100;
const HERO_STAGE = 105;
/** Share of their strength that besieged defenders lose each day, and the most that they can lose. */
const WEAKENED_A_DAY = 0.16;
const MOST_WEAKENED = 0.6;

/** Levels that the defenders of a city are above those of the previous city. */
const LEVELS_PER_CITY = 2;
const MOST_HEROES_IN_TEAM = 5;
/** Items that raise reputation and military rank. */
const PRAISE_ITEM = 20091;
const MEDAL_ITEM = 20092;
const SKILL_BOOK = 20024;
/** A book that gives a hero 500 experience. */
const MANUAL = 20078;

/** Defenders of a stage: a random team led by the hero that the stage shows, or else by the hero of its city. */
export function defendersOf(id: number, power: number): NpcTeam {
  const city = cityOfStage(id);
  return {
    stage: String(id),
    level: LEVELS_PER_CITY * city,
    power,
    chief: (row('FBCITY', id)?.Img ?? row('CITY', city)?.heroId) || undefined,
    // Later stages have more power, but it is shared by more heroes, which makes it easier to beat.
    heroes: Math.min(MOST_HEROES_IN_TEAM, 2 + city + Math.floor(placeOfStage(id) / 2)),
  };
}

/** Refuses to fight a stage that is not open for the player. */
function needStage(player: Player, type: number, stage: number): void {
  const isMainLine = type === MAIN_LINE;
  const cityId = cityOfStage(stage);
  const place = placeOfStage(stage);
  const template = row('CITY', cityId);
  const isOpenCity = isCleared(player, isMainLine ? cityId - 1 : cityId);
  need(template && row(isMainLine ? 'FBCITY' : 'FBCITYHERO', stage) && isOpenCity, Text.STAGES_BEFORE_FIRST);
  const { stars = [], heroStars = [] } = citiesOf(player)[cityId] ?? {};
  // The next stage of the main line, or one that he has already won. A new city also needs a player level.
  const hasBegunCity = stars.length > 0;
  const isOpenStage = place <= stars.length && (hasBegunCity || attributesOf(player)[LEVEL] >= template.openlv);
  // Hero stages that he has won can only be swept (won again without a battle).
  need(isMainLine ? isOpenStage : place === heroStars.length, Text.STAGES_BEFORE_FIRST);
}

/** Begins the battle of a campaign stage, and takes the food that it costs. */
function openCampaignBattle(type: number, context: Context, stageId: number) {
  const { player, now } = context;
  needStage(player, type, stageId);
  const isMainLine = type === MAIN_LINE;
  const stage = isMainLine ? row('FBCITY', stageId)! : row('FBCITYHERO', stageId)!;
  const cityId = cityOfStage(stageId);

  feedTeam(context, type);
  const city = cityRecord(player, cityId);
  const isCityCleared = isCleared(player, cityId);

  // A siege weakens the defenders, so that every player can take the city some day.
  const isWeakened = city.besieged && !isCityCleared;
  const lostShare = isWeakened ? Math.min(MOST_WEAKENED, (WEAKENED_A_DAY * (now - city.besieged!)) / DAY) : 0;
  // `power_show` is the power of the heroes alone, as players see it; `strength` is a percentage.
  const power = (stage.strength / 100) * SOLDIERS_FACTOR * stage.power_show * (1 - lostShare);

  const isLastStage = placeOfStage(stageId) === stageCount(cityId) - 1;
  const setup = openStage(player, type, stageId, defendersOf(stageId, power), {
    // Cities without a landscape of their own use the first one.
    mapId: row('BATTLEMAP', cityId) ? cityId : 1,
    // The client presents the city's ruler before the battle of the last stage, until the player has won it.
    presentsLeaders: isMainLine && isLastStage && !isCityCleared,
  });

  // The battle begins with the conversation of its stage, if there is one. The player sees only one in each city.
  const conversation = isMainLine && row('FBCITY', stageId)!.lan_1;
  if (conversation && !city.greeted) {
    city.greeted = true;
    setup.groupInfo!.atkLanArr = [conversation];
  }
  return setup;
}

/** Begins the siege of a city after the player's first defeat there, and explains it to him by mail. */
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

/**
 * Rewards of a stage on the main line, as reward text. Later cities and later stages give more. A repeated victory
 * gives only a `share` of them. The stages of a city together give enough experience for the level that opens the next
 * city.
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
 * Saves the player's best stars in a stage of the main line, and returns the rewards of this victory. A new star is
 * always rewarded, but only the first repeated victories of a day: returns `undefined` for later ones. Otherwise
 * players could earn without limit by fighting automatically.
 */
function saveMainLineVictory(context: Context, stage: number, stars: number): string | undefined {
  const { player, now } = context;
  const cityId = cityOfStage(stage);
  const place = placeOfStage(stage);
  const city = cityRecord(player, cityId);
  const starsBefore = city.stars[place] ?? 0;
  const hasNewStar = stars > starsBefore;
  if (!hasNewStar && !countUpTo(dailyCountsOf(player, now), 'wonAgain', REPEATED_STAGE_PAY.times)) return undefined;
  city.stars[place] = Math.max(starsBefore, stars);
  const isNewlyCleared = !city.passedAt && isCleared(player, cityId);
  if (isNewlyCleared) {
    city.passedAt = now;
    give(context, row('CITY', cityId)?.ext_rewards ?? '');
  }
  if (starsBefore) return mainLineDrops(cityId, place, REPEATED_STAGE_PAY.percent / 100);
  const { ext_rewards2: firstVictoryReward } = row('FBCITY', stage)!;
  return mergeRewards([mainLineDrops(cityId, place, 1), firstVictoryReward]);
}

/** Saves the stars that the player has won in a hero stage, and returns the rewards. The first victory has its own. */
function saveHeroStageVictory(player: Player, stage: number, stars: number): string {
  const { heroStars } = cityRecord(player, cityOfStage(stage));
  const place = placeOfStage(stage);
  const isFirstVictory = !heroStars[place];
  heroStars[place] = stars;
  const template = row('FBCITYHERO', stage);
  return (isFirstVictory ? template?.rewards_show : template?.rewards_show1) ?? '';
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
      const dropStr =
        type === MAIN_LINE
          ? saveMainLineVictory(context, stage, stars)
          : saveHeroStageVictory(context.player, stage, stars);
      // A repeated victory without a reward does not count for tasks either.
      if (dropStr === undefined) return { isUncounted: true };
      give(context, dropStr);
      return { dropStr };
    },
  });
