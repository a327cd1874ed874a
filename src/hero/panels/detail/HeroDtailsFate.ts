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
import type { DetailRecord } from './detailRecords';

const EMPTY_HEIGHT = 279;
const TOP_LEVEL = GameDataConfig.HERO_MAX_FATE_LENGTH - 1;

interface Level {
  lv: number;
  star: number;
}

/**
 * A bond of the shown hero. `levelOf` returns the level and star of a hero of the bond; undefined if the shown hero's
 * player does not own that hero.
 */
interface Shown {
  fate: Fate | undefined;
  heroId: number;
  /** Level of the bond, counted from 0. */
  level: number;
  levelOf(heroId: number): Level | undefined;
}

/** Lists the bonds of a hero with their attributes and skills. */
export class HeroDtailsFate extends Page<'Hero3/com_Fetters'> {
  constructor() {
    super('Hero3/com_Fetters');
  }

  override onDisplay(record: DetailRecord | null = null): boolean {
    const fates = record ? fatesOf(record) : [];
    const list = this.view.getChild('list_icon_text');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/com_Fetters.list_icon_text_item'>) => draw(fates[index], row);
    list.numItems = fates.length;
    this.view.setPage('c_info', fates.length ? 0 : 1);
    if (fates.length) list.resizeToFit();
    else list.height = EMPTY_HEIGHT;
    fitTo(this, list);
    return true;
  }
}

export function fatesOf(record: DetailRecord): Shown[] {
  return record.shareType ? byTemplate(Number(record.id), !!record.isMax) : ofOtherPlayer(record);
}

function byTemplate(heroId: number, isMax: boolean): Shown[] {
  const ids = splitList(TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.heroYuan);
  if (isMax) {
    const top = { lv: SysGameConfig.HERO_LV_MAX, star: SysGameConfig.HERO_MAX_STAR };
    return ids.map((id) => ({ fate: fateOf(id), heroId, level: TOP_LEVEL, levelOf: () => top }));
  }
  return ids
    .filter((id) => HeroData.getHeroFateLv(id) > 0)
    .map((id) => ({
      fate: fateOf(id),
      heroId,
      level: HeroData.getHeroFateLv(id) - 1,
      levelOf: (hero) => HeroData.getHeroAttributes(hero) ?? undefined,
    }));
}

function ofOtherPlayer({ heroData, heroYuan = [] }: DetailRecord): Shown[] {
  if (!heroData) return [];
  const ids = [...new Set(heroYuan.map(({ rank }) => rank))].sort((a, b) => a - b);
  return ids.map((id) => {
    const entries = heroYuan.filter(({ rank }) => rank === id);
    return {
      fate: fateOf(id),
      heroId: heroData.defId,
      level: Math.max((entries[0].yuanStar || 0) - 1, 0),
      levelOf: (hero: number) => (hero === heroData.defId ? heroData : entries.find((entry) => num(entry.id) === hero)),
    };
  });
}

function draw({ fate, heroId, level, levelOf }: Shown, row: UiOf<'Hero3/com_Fetters.list_icon_text_item'>): void {
  const show = (slot: Parameters<typeof ComSlot.setComSlot>[0], id: number, isClick = false) => {
    const levels = levelOf(id);
    ComSlot.createEx(slot, {
      type: GameDataConfig.COST_TYPE_HERO,
      itemID: id,
      itemValue: levels?.lv ?? 0,
      star: levels?.star ?? 0,
      isClick,
    })?.setGray(!levels);
  };
  show(row.getChild('icon_hero'), heroId);
  row.getChild('text_name').text = fate?.name ?? '';
  row.getChild('com_xin').setPage('c_star', level);
  row.getChild('text_attributes').text = fate ? fateText(fate, level) : '';
  const others = fate ? companions(fate, heroId) : [];
  const icons = row.getChild('lst_icon');
  icons.itemRenderer = (index: number, slot: UiOf<'Common/Com_Slot_Default'>) => show(slot, others[index], true);
  icons.numItems = others.length;
}

/**
 * Attributes and skill of a bond at a level. If an attribute has a share and a fixed value, only the share is shown.
 */
function fateText(fate: Fate, level: number): string {
  const lines = readProps(fate.props[level]).map(({ key, share, flat }) => {
    const name = TemplateReader.getPropertyToName(key);
    if (share) return `${name} ${share / 100}%`;
    return HeroData.newPropByPercent[key] ? `${name} ${flat / 100}%` : `${name} ${flat}`;
  });
  return [...lines, skillDesc(fate.skills[level])].filter(Boolean).join('\n');
}
