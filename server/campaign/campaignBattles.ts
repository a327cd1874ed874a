import type { NpcTeam } from '../../src/battle/rules';
import { DAY } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { cityOfStage, placeOfStage, SOLDIERS_FACTOR } from '../../src/worldmap/rules';
import { BattleType } from '../../src/core/BattleType';
import { attributesOf, LEVEL } from '../player/attributes';
import { onBattle } from '../battle/battles';
import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import { give } from '../player/rewards';
import { existingRow, row } from '../core/tables';
import { feedTeam } from '../heroes/teams';
import { translate } from '../core/translation';
import { isCleared, citiesOf, cityRecord, stageCount, campaignDefeats } from './campaign';
import { openStage } from '../battle/battleSetup';
import { saveMainLineVictory, saveHeroStageVictory } from './campaignVictories';

// Battles in the cities of the campaign. Each city has stages of the main line, which must be won in order, and hero
// stages, which open after them. When the player is defeated, his men besiege the city, and its defenders become weaker
// every day.

/** Types of battles in a city. */
const MAIN_LINE = BattleType.COMBAT_TYPE_ZX;
const HERO_STAGE = BattleType.COMBAT_TYPE_YXZ;

/** Levels that the defenders of a city are above those of the previous city. */
const LEVELS_PER_CITY = 2;
const MOST_HEROES_IN_TEAM = 5;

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
  const cityId = cityOfStage(stage);
  const place = placeOfStage(stage);
  const template = row('CITY', cityId);
  const { stars = [], heroStars = [] } = citiesOf(player)[cityId] ?? {};
  if (type === HERO_STAGE) {
    // Hero stages open when the main line of their city is won.
    need(template && row('FBCITYHERO', stage) && isCleared(player, cityId), Text.STAGES_BEFORE_FIRST);
    // Only the next one can be fought. Those before can be swept (won again without a battle).
    need(place === heroStars.length, Text.STAGES_BEFORE_FIRST);
    return;
  }
  // The main line of a city opens when the city before it is cleared.
  need(template && row('FBCITY', stage) && isCleared(player, cityId - 1), Text.STAGES_BEFORE_FIRST);
  // The next stage can be fought, and all before it again. The first one of a city also needs a player level.
  const hasBegunCity = stars.length > 0;
  const hasLevel = hasBegunCity || attributesOf(player)[LEVEL] >= template.openlv;
  need(place <= stars.length && hasLevel, Text.STAGES_BEFORE_FIRST);
}

/** Share of their strength that besieged defenders lose each day, and the most that they can lose. */
const WEAKENED_A_DAY = 0.16;
const MOST_WEAKENED = 0.6;

/** Begins the battle of a campaign stage, and takes the food that it costs. */
function openCampaignBattle(type: number, context: Context, stageId: number) {
  const { player, now } = context;
  needStage(player, type, stageId);
  const isMainLine = type === MAIN_LINE;
  const stage = isMainLine ? existingRow('FBCITY', stageId) : existingRow('FBCITYHERO', stageId);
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
  const conversation = isMainLine && existingRow('FBCITY', stageId).lan_1;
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
  const { name } = existingRow('CITY', id);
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
      // Only the first repeated victories of a day bring a reward. Later ones do not count for tasks either.
      if (dropStr === undefined) return { isUncounted: true };
      give(context, dropStr);
      return { dropStr };
    },
  });
