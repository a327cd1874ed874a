import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { ComSlot } from './ComSlot';

// How a choice from a choice box would help the player, for example "To the next star: 12/40". Souls unlock and
// improve a hero or a troop type.

/** Notes beside a choice that say how it would help the player; pages of "c_state". */
enum ChoiceNote {
  NONE,
  SOULS_TO_GET_UNIT,
  SOULS_TO_NEXT_STAR,
  HIGHEST_STAR,
  OWNED_COUNT,
}
/** What a number of souls is for; the last parameter of `getHeroSoulNum` and `getArmySoulNum`. */
enum SoulsFor {
  REACHING_STAR,
  ACTIVATION,
}
/** Value of `funid` for souls of a troop type. */
const TROOP_SOUL_FUNID = 1;

const SOULS_TO_GET_UNIT_TEXT = 204028;
const SOULS_TO_NEXT_STAR_TEXT = 204029;
const HIGHEST_STAR_TEXT = 204030;
const OWNED_COUNT_TEXT = 204031;

interface Progress {
  page: ChoiceNote;
  text: string;
}

const NO_PROGRESS: Progress = { page: ChoiceNote.NONE, text: '' };

/** How the choice would help the player: souls still needed for the next star, or the owned amount. */
export function progressOf(entry: string): Progress {
  const [kind, id] = entry.split(':').map(Number);
  const item = kind === ComSlot.ITEM ? TemplateReader.getTemplateById(TemplateReader.ITEM, id) : undefined;
  if (!item) return NO_PROGRESS;
  // For souls: the hero or troop type to which they belong.
  const [unitId] = (item.data ?? '').split(':').map(Number);
  switch (item.type) {
    case GameDataConfig.ITEM_TYPE_HERO_FRAGMENT:
      return heroProgress(id, unitId);
    case GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT:
      return item.funid === TROOP_SOUL_FUNID ? troopProgress(id, unitId) : NO_PROGRESS;
    case GameDataConfig.ITEM_TYPE_EQUIP_MATERIAL:
    case GameDataConfig.HERO_TALENT_STO:
      return { page: ChoiceNote.OWNED_COUNT, text: TemplateReader.getLanguageById(OWNED_COUNT_TEXT, [ownedCount(id)]) };
    default:
      return NO_PROGRESS;
  }
}

/** How many souls the player still needs to get the hero, or to raise him to his next star. */
function heroProgress(soulItem: number, heroId: number): Progress {
  const { HeroData } = ManageBasis.classes;
  const starRow = (star: number) => TemplateReader.getHeroStarById(star);
  const ownHero = HeroData.inst.getHeroById(heroId);
  if (ownHero) {
    const soulsToStar = (star: number) => HeroData.getHeroSoulNum(ownHero, starRow(star), SoulsFor.REACHING_STAR);
    return nextStarProgress(soulItem, ownHero.star, soulsToStar);
  }
  const hero = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
  const soulsToGetHero = hero ? HeroData.getHeroSoulNum(hero, starRow(hero.star), SoulsFor.ACTIVATION) : 0;
  return unlockProgress(soulItem, soulsToGetHero);
}

/** How many souls the player still needs to get the troop type, or to raise it to its next star. */
function troopProgress(soulItem: number, troopId: number): Progress {
  const camp = ManageBasis.classes.CampData.inst;
  const starRow = (star: number) => TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, star);
  const troop = camp.getCamp(troopId);
  if (!troop) return NO_PROGRESS;
  // Troop types that the player does not have yet are listed without a uid.
  const isOwned = troop.uid >= 1;
  if (isOwned) {
    const soulsToStar = (star: number) => camp.getArmySoulNum(troop, starRow(star), SoulsFor.REACHING_STAR);
    return nextStarProgress(soulItem, troop.star, soulsToStar);
  }
  const row = TemplateReader.getTemplateById(TemplateReader.ARMY, troopId);
  const soulsToGetTroop = row ? camp.getArmySoulNum(row, starRow(row.initStar), SoulsFor.ACTIVATION) : 0;
  return unlockProgress(soulItem, soulsToGetTroop);
}

function ownedCount(item: number): number {
  return ManageBasis.classes.BagData.inst.getItemNum(item);
}

function unlockProgress(soulItem: number, neededSouls: number): Progress {
  const souls = ComFunConfig.frameColorCurrItem(soulItem, neededSouls);
  return {
    page: ChoiceNote.SOULS_TO_GET_UNIT,
    text: TemplateReader.getLanguageById(SOULS_TO_GET_UNIT_TEXT) + souls,
  };
}

/** Shows how many souls a hero or troop type with `star` stars needs for the next star. */
function nextStarProgress(soulItem: number, star: number, soulsForStar: (star: number) => number): Progress {
  const { HERO_STAR: highestStar, HERO_WITHOUT_UPSKILL: lastOrdinaryStar } = GameDataConfig;
  if (star >= highestStar)
    return { page: ChoiceNote.HIGHEST_STAR, text: TemplateReader.getLanguageById(HIGHEST_STAR_TEXT) };
  // The stars after the ordinary ones also cost stones. Only the owned souls are shown for them.
  if (star >= lastOrdinaryStar)
    return { page: ChoiceNote.OWNED_COUNT, text: TemplateReader.getLanguageById(Text.TIMES, [ownedCount(soulItem)]) };
  const souls = ComFunConfig.frameColorCurrItem(soulItem, soulsForStar(star + 1));
  return {
    page: ChoiceNote.SOULS_TO_NEXT_STAR,
    text: TemplateReader.getLanguageById(SOULS_TO_NEXT_STAR_TEXT) + souls,
  };
}
