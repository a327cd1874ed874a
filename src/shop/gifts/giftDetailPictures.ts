import { numberSetting } from '../../core/numberSetting';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { levelsOf, posts, powerRow } from '../../court/palace/powers';
import { TempleArtifactLogic } from '../../court/TempleArtifactLogic';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { CampData } from '../../hero/troops/CampData';
import { HeroData } from '../../hero/heroes/HeroData';
import { itemRow } from '../../items/itemRow';
import { CharData } from '../../player/CharData';
import { MilitaryLogic, rankOf } from '../../player/MilitaryLogic';
import { rowsOfRank } from '../../player/militaryRows';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { CommonGiftDetailLogic as Kind, type GiftItem } from './CommonGiftDetailLogic';
import { godHorseCanActivity, godHorseCanStarUp, type HorseRow } from './giftBeasts';
import { getItemSuggestByType } from '../../hero/tactics/tacticGifts';

// The pictures in the details of a gift (`CommonGiftDetail`). Each one shows what the items in a section can improve,
// for example the player's heroes or one of his artifacts.

const MOST_COPIES_SHOWN = 105050;
const ARTIFACT_SPIRIT = 'ui://UIAni/ani_godSprite';
const FIRST_TROOP_KIND = Kind.TYPE_ARMY_STAR;
const TACTIC_UPGRADE_TEXT = 108484;
const NEW_TACTIC_TEXT = 108495;
const MILITARY_RANK_TEXT = 108488;
const ARTIFACT_LEVEL_TEXT = 108499;
const ARTIFACT_NAME_TEXT = 108500;
const LEVEL_TEXT = 108494;
const POWER_OF_OFFICE_TEXT = 108552;
const NEW_BEAST_TEXT = 108497;
const BEAST_LEVEL_TEXT = 108498;
const BEAST_STARS_TEXT = 108496;

/** Types of tactics: for heroes or for troops. */
const HERO_TACTICS = 1;
const TROOP_TACTICS = 2;

/** Pages of the controller "c_state" in `com_godweapon`. */
enum ArtifactPage {
  LEVEL,
  REFINEMENT,
}

/** Pages of the controller "c_state" in `com_horse`. */
enum BeastPage {
  NEW,
  LEVEL,
  STARS,
}

/** Text ids of the section titles for heroes and troops, by kind. */
export const UNIT_TITLES: readonly TextId[] = [202002, 202020, 204019, 201003, 105052, 212220, 202021, 212218, 212219];

/** Names of the components that contain the pictures. */
export type SectionName =
  | 'com_hero'
  | 'com_copy'
  | 'com_method'
  | 'com_military'
  | 'com_horse'
  | 'com_godweapon'
  | 'com_MinisterPower';

interface Unit {
  id: number | string;
  lv: number;
  star: number;
}

/** Functions that draw the picture of a section: what the items of a gift can improve. */
export const PICTURES: {
  [Name in SectionName]: (picture: UiOf<`PayGift/${Name}`>, items: GiftItem[], kind: number) => void;
} = {
  com_hero: showUnits,
  com_copy: showCopyTargets,
  com_method: showTactic,
  com_military: showMilitaryRank,
  com_horse: showBeast,
  com_godweapon: showArtifact,
  com_MinisterPower: showOfficePower,
};

/** Lists heroes or troop types. `type` is `ComSlot.HERO` or `ComSlot.ARMY`. */
function drawUnits(list: UiList, type: number, units: readonly Unit[]): void {
  list.itemRenderer = (index: number, slot: UiComponent) => {
    const { id, lv, star } = units[index];
    ComSlot.setComSlot(slot, `${type}:${id}:${lv}`, true, star);
  };
  list.numItems = units.length;
}

/** Shows the player's heroes or troop types that the items can improve. */
function showUnits(section: UiOf<'PayGift/com_hero'>, items: GiftItem[], kind: number): void {
  section.getChild('title').text = TemplateReader.getLanguageById(UNIT_TITLES[kind]);
  const isTroop = kind >= FIRST_TROOP_KIND;
  const units = isTroop ? CampData.inst.getArmyAry(items, kind) : HeroData.getHeroAry(items, kind);
  drawUnits(section.getChild('lst_hero'), isTroop ? ComSlot.ARMY : ComSlot.HERO, units);
}

/**
 * Shows some of the heroes or troop types that the item can copy. The item's `data` says which: "heroquality:grade" or
 * "armyquality:grade".
 */
function showCopyTargets(section: UiOf<'PayGift/com_copy'>, items: GiftItem[]): void {
  const [what, grade] = (itemRow(items[0]?.[1])?.data ?? '').split(':');
  const copiesTroops = what === 'armyquality';
  const units: Unit[] = copiesTroops
    ? CampData.inst.getArmyData().filter(({ quality }) => quality === Number(grade))
    : Object.values(HeroData.getHero()).filter(({ potential }) => potential === Number(grade));
  const shown = units.slice(0, numberSetting(MOST_COPIES_SHOWN)).map(({ id }) => ({ id, lv: 1, star: 0 }));
  drawUnits(section.getChild('lst_hero'), copiesTroops ? ComSlot.ARMY : ComSlot.HERO, shown);
}

/** Shows a tactic that the items can unlock or upgrade. */
function showTactic(section: UiOf<'PayGift/com_method'>, items: GiftItem[]): void {
  const suggestion = getItemSuggestByType(HERO_TACTICS, items) ?? getItemSuggestByType(TROOP_TACTICS, items);
  if (!suggestion) return;
  const [tactic, level, stars, mostStars = 0] = suggestion;
  const isUnlocked = level > 0;
  section.getChild('title').text = TemplateReader.getLanguageById(isUnlocked ? TACTIC_UPGRADE_TEXT : NEW_TACTIC_TEXT);
  section.getChild('lod_method').url = ResConfig.getTacticalIcon(tactic.icon);
  section.getChild('text_method_lv').text = TemplateReader.getLanguageById2(Text.NAME_AND_LEVEL, tactic.name, level);
  showStars(section.getChild('com_method_star'), stars, mostStars);
  section.getChild('com_method_star').visible = isUnlocked;
}

/** Shows the player's military rank. The last two digits of its id are its stars. */
function showMilitaryRank(section: UiOf<'PayGift/com_military'>): void {
  const id = MilitaryLogic.inst.m_nTemID;
  const stars = id % 100;
  // Each rank has a row for every number of stars, from 0.
  const mostStars = rowsOfRank(rankOf(id)).length - 1;
  section.getChild('title').text = TemplateReader.getLanguageById(MILITARY_RANK_TEXT);
  section.getChild('lod_military').url = ResConfig.getMilitaryIcon(rankOf(id));
  section.getChild('text_military_lv').text = TemplateReader.getTemplateById(TemplateReader.MILITARY, id)?.name ?? '';
  showStars(section.getChild('com_starMilitary'), stars, mostStars);
}

/** Draws `most` stars, of which the first `filled` are filled. */
function showStars(places: UiOf<'PayGift/star_places'>, filled: number, most: number): void {
  const list = places.getChild('lst_star');
  list.itemRenderer = (index: number, place: UiOf<'PayGift/star_places.lst_star_item'>) =>
    place.setPage('c_type', index < filled);
  list.numItems = most;
}

/** Shows what the items improve: the level of all artifacts, or the refinement of a single one. */
function showArtifact(section: UiOf<'PayGift/com_godweapon'>, _items: GiftItem[], kind: number): void {
  if (kind === Kind.TYPE_SHENQI_ZHULI) showArtifactLevel(section);
  else showRefinedArtifact(section);
}

/** Shows the level that all artifacts share. */
function showArtifactLevel(section: UiOf<'PayGift/com_godweapon'>): void {
  section.setPage('c_state', ArtifactPage.LEVEL);
  section.getChild('title').text = TemplateReader.getLanguageById(ARTIFACT_LEVEL_TEXT);
  section.getChild('lod_godweapon').url = ARTIFACT_SPIRIT;
  section.getChild('text_godweapon_lv').text = TemplateReader.getLanguageById2(LEVEL_TEXT, TempleArtifactLogic.ArtiLv);
}

/** Shows the player's artifact with the highest refinement. */
function showRefinedArtifact(section: UiOf<'PayGift/com_godweapon'>): void {
  section.setPage('c_state', ArtifactPage.REFINEMENT);
  const best = TempleArtifactLogic.getCuiLianLv();
  const row = TemplateReader.getTemplateById(TemplateReader.TEMPLE_WEAPON, best?.id);
  if (!best || !row) return;
  section.getChild('title').text = TemplateReader.getLanguageById2(ARTIFACT_NAME_TEXT, row.name);
  section.getChild('lod_godweapon').url = ResConfig.getIconTempleWeaponUrl(best.id);
  section.getChild('text_godweapon_name').text = row.name;
  section.getChild('com_godweapon_star').setPage('c_star', best.rank);
}

/** Shows which office at court the items can improve: the one with the lowest power that can still be raised. */
function showOfficePower(section: UiOf<'PayGift/com_MinisterPower'>): void {
  const canRise = ({ powerId }: { powerId: number }) => !!powerRow(powerId + 1);
  const [weakestOffice] = posts()
    .map(({ id, name }) => ({ id, name, powerId: levelsOf(id).own }))
    .filter(canRise)
    .sort((a, b) => levelOf(a.powerId) - levelOf(b.powerId));
  const power = powerRow(weakestOffice?.powerId);
  if (!power) return;
  section.setPage('c_minister', weakestOffice.id - 1);
  section.getChild('title').text = TemplateReader.getLanguageById2(POWER_OF_OFFICE_TEXT, weakestOffice.name);
  section.getChild('text_MinisterPower_lv').text = power.name;
  section.getChild('com_MinisterPower_star').setPage('c_star', power.star);
}

/**
 * Level of an office's power, from the id of the power: the first digit is the number of the office, the rest is the
 * level.
 */
const levelOf = (power: number) => Number(String(power).slice(1));

/**
 * Titles and pages of the sections for god beasts, by kind: items can activate a beast, or raise its level or stars.
 */
const BEAST_SECTIONS: Partial<Record<number, [title: TextId, page: BeastPage]>> = {
  [Kind.TYPE_SHENSHOU_ACTIVE]: [NEW_BEAST_TEXT, BeastPage.NEW],
  [Kind.TYPE_SHENSHOU_UP]: [BEAST_LEVEL_TEXT, BeastPage.LEVEL],
  [Kind.TYPE_SHENSHOU_UPSTAR]: [BEAST_STARS_TEXT, BeastPage.STARS],
};

/**
 * Shows a god beast (a mount). `kind` says what the items can do: activate the beast, or raise its level or its stars.
 */
function showBeast(section: UiOf<'PayGift/com_horse'>, items: GiftItem[], kind: number): void {
  const [beast, stars] = beastFor(kind, items);
  const [title, page] = BEAST_SECTIONS[kind]!;
  section.getChild('title').text = TemplateReader.getLanguageById(title);
  section.setPage('c_state', page);
  const level = TemplateReader.getTemplateById(TemplateReader.HORSELV, CharData.mount.Idx)?.lv;
  section.getChild('text_horse_lv').text = String(level ?? '');
  section.getChild('com_star').setPage('c_star', stars);
  if (beast)
    ComSlot.setComSlot(section.getChild('com_slot_horse'), `${ComSlot.HORSE}:${beast.id}:0`, false)
      .setShowName(true)
      .setName(beast.name);
}

/** The god beast that is shown for the items, and its stars if the items can raise them. */
function beastFor(kind: number, items: GiftItem[]): [beast: HorseRow | undefined, stars: number] {
  if (kind === Kind.TYPE_SHENSHOU_ACTIVE) return [godHorseCanActivity(items), 0];
  const beastToRaise = kind === Kind.TYPE_SHENSHOU_UPSTAR ? godHorseCanStarUp(items) : undefined;
  // All god beasts share one level, so any of them can be shown for it.
  const selectedBeast = TemplateReader.getTemplateById(TemplateReader.HORSE, CharData.mount.Sel);
  return beastToRaise ?? [selectedBeast, 0];
}
