import { GameDataConfig } from '../../../core/GameDataConfig';
import { num } from '../../../core/num';
import { readProps } from '../../../core/readProps';
import { splitList } from '../../../core/splitList';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';
import { companions, type Fate, fateOf, skillDesc } from '../shared/fates';
import { fitTo } from './fitTo';
import { Page } from '../../../ui/framework/Page';
import { type DetailRecord, isOtherPlayersHero } from './detailRecords';

const EMPTY_HEIGHT = 279;
/** Highest level of a bond, counted from 0. */
const TOP_LEVEL = GameDataConfig.HERO_MAX_FATE_LENGTH - 1;

interface Level {
  lv: number;
  star: number;
}

/** A bond of the shown hero. */
interface ShownFate {
  fate: Fate | undefined;
  heroId: number;
  /** Level of the bond, counted from 0. */
  level: number;
  /** Finds a hero of the bond, if the shown hero's player owns him. */
  heroOfPlayer(heroId: number): Level | undefined;
}

/**
 * Lists the bonds of a hero with their attributes and skills. A bond connects him with certain other heroes. The player
 * can activate and raise it if he owns all of them.
 */
export class HeroDtailsFate extends Page<'Hero3/com_Fetters'> {
  constructor() {
    super('Hero3/com_Fetters');
  }

  /** Lists the bonds of the hero in `record`, or a note if none is active. */
  override onDisplay(record: DetailRecord | null = null): boolean {
    const fates = record ? fatesOf(record) : [];
    const isEmpty = !fates.length;
    const list = this.view.getChild('list_icon_text');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/com_Fetters.list_icon_text_item'>) =>
      drawFate(fates[index], row);
    list.numItems = fates.length;
    this.view.setPage('c_info', isEmpty);
    if (isEmpty) list.height = EMPTY_HEIGHT;
    else list.resizeToFit();
    // The page ends below this list.
    fitTo(this, list);
    return true;
  }
}

export function fatesOf(record: DetailRecord): ShownFate[] {
  return isOtherPlayersHero(record) ? fatesOfOtherPlayer(record) : fatesOfHero(Number(record.id), !!record.isMax);
}

/** The bonds of a hero that the player has activated, or with `isMax` all his bonds at their highest level. */
function fatesOfHero(heroId: number, isMax: boolean): ShownFate[] {
  const fateIds = splitList(TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.heroYuan);
  if (isMax) {
    const highest = { lv: SysGameConfig.HERO_LV_MAX, star: SysGameConfig.HERO_MAX_STAR };
    return fateIds.map((id) => ({ fate: fateOf(id), heroId, level: TOP_LEVEL, heroOfPlayer: () => highest }));
  }
  const activeFates = fateIds.filter((fateId) => HeroData.getHeroFateLv(fateId) > 0);
  return activeFates.map((fateId) => ({
    fate: fateOf(fateId),
    heroId,
    // `getHeroFateLv` counts the levels from 1.
    level: HeroData.getHeroFateLv(fateId) - 1,
    heroOfPlayer: (hero) => HeroData.getHeroAttributes(hero) ?? undefined,
  }));
}

/**
 * The active bonds of another player's hero. `heroYuan` lists the other heroes of all his bonds: their field `rank` is
 * the id of the bond, `yuanStar` its level.
 */
function fatesOfOtherPlayer({ heroData: shownHero, heroYuan = [] }: DetailRecord): ShownFate[] {
  if (!shownHero) return [];
  const { defId: shownId } = shownHero;
  const fateIds = [...new Set(heroYuan.map(({ rank: fateId }) => fateId))].sort((a, b) => a - b);
  return fateIds.map((fateId) => {
    const companionsOfFate = heroYuan.filter(({ rank }) => rank === fateId);
    const [{ yuanStar: fateLevel }] = companionsOfFate;
    return {
      fate: fateOf(fateId),
      heroId: shownId,
      // The server counts the levels from 1.
      level: Math.max((fateLevel || 0) - 1, 0),
      heroOfPlayer: (heroId) =>
        heroId === shownId ? shownHero : companionsOfFate.find(({ id }) => num(id) === heroId),
    };
  });
}

/** Draws a bond: its heroes, level, attributes and skill. Heroes that the player does not own are grey. */
function drawFate(
  { fate, heroId, level, heroOfPlayer }: ShownFate,
  row: UiOf<'Hero3/com_Fetters.list_icon_text_item'>,
): void {
  showHero(row.getChild('icon_hero'), heroId, heroOfPlayer(heroId));
  row.getChild('text_name').text = fate?.name ?? '';
  row.getChild('com_xin').setPage('c_star', level);
  row.getChild('text_attributes').text = fate ? fateText(fate, level) : '';
  const otherHeroes = fate ? companions(fate, heroId) : [];
  const icons = row.getChild('lst_icon');
  icons.itemRenderer = (index: number, slot: UiOf<'Common/Com_Slot_Default'>) => {
    const id = otherHeroes[index];
    showHero(slot, id, heroOfPlayer(id), { isClick: true });
  };
  icons.numItems = otherHeroes.length;
}

/** Shows a hero of a bond. `owned` is undefined if the player does not own him: he is then grey. */
function showHero(
  slot: Parameters<typeof ComSlot.setComSlot>[0],
  id: number,
  owned: Level | undefined,
  { isClick = false } = {},
): void {
  const isOwned = !!owned;
  const { lv = 0, star = 0 } = owned ?? {};
  ComSlot.createEx(slot, {
    type: GameDataConfig.COST_TYPE_HERO,
    itemID: id,
    itemValue: lv,
    star,
    isClick,
  })?.setGray(!isOwned);
}

/**
 * Attributes and skill of a bond at a level. If an attribute has a share and a fixed value, only the share is shown.
 */
function fateText(fate: Fate, level: number): string {
  const attributeLines = readProps(fate.props[level]).map(({ key, share, flat }) => {
    const name = TemplateReader.getPropertyToName(key);
    if (share) return `${name} ${share / 100}%`;
    return HeroData.newPropByPercent[key] ? `${name} ${flat / 100}%` : `${name} ${flat}`;
  });
  return [...attributeLines, skillDesc(fate.skills[level])].filter(Boolean).join('\n');
}
