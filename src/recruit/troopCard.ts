import { getActivityGodRecruitArmyID, getActivityTimelimitRecruitArmyID } from '../activity/featured';
import { getOpenWishPosNumber } from './wishes';
import { getArmyFromKaku } from './poolContents';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { getNeedValue } from './guarantees';
import { POOL_KINDS, UnitGrade } from './poolRules';
import { PubLogic } from './PubLogic';
import { PubTab } from './PubTab';
import { refreshFeedBackCom } from './recruitLevel';
import { drawWishes } from './wishSlots';

export type TroopCard = UiOf<'Pub/Pubarmy.list_recruit_item'>;

/** Pages of the controller `c_pub` of a card. */
enum CardPage {
  SENIOR,
  COMMON,
}

const NEXT_CERTAIN_TEXT = 110213;
const CERTAIN_TEXT = 110185;

/** Troop type shown if the pool contains none of its `shownGrade`. */
const DEFAULT_TROOP = 109;

/** Grade icon shown for a missing table row. */
const LOWEST_GRADE = 2;

/**
 * The troop pools in the order of their cards. Troop types of `guaranteedGrades` are certain after some draws.
 * `randomTroopField` is the field of `PubLogic` that keeps the random troop type on the card.
 */
export const TROOP_POOLS = [
  {
    tab: PubTab.Army_Senior,
    functionId: FunctionManageIdx.PUB_ARMY_SENIOR,
    cardPage: CardPage.SENIOR,
    guaranteedGrades: ['S', 'SSS'],
    randomTroopField: 'm_randomArmy',
    shownGrade: UnitGrade.SSS,
  },
  {
    tab: PubTab.Army_Normal,
    functionId: FunctionManageIdx.PUB_ARMY_NORMAL,
    cardPage: CardPage.COMMON,
    guaranteedGrades: ['A', 'SS'],
    randomTroopField: 'm_randomArmyNormal',
    shownGrade: UnitGrade.SS,
  },
] as const;

export type TroopPool = (typeof TROOP_POOLS)[number];

/**
 * Draws the card of a pool: when good troop types are guaranteed, the player's wishes, and a troop type as an example.
 * `page` owns the listeners for taps on the card.
 */
export function drawTroopCard(card: TroopCard, pool: TroopPool, page: object): void {
  const { tab, cardPage, guaranteedGrades } = pool;
  const [lowerGrade, higherGrade] = guaranteedGrades;
  const text = TemplateReader.getLanguageById;
  card.setPage('c_pub', cardPage);
  card.getChild('text_des').text = text(NEXT_CERTAIN_TEXT, [getNeedValue(tab, lowerGrade)]);
  card.getChild('text_des1').text = text(CERTAIN_TEXT, [getNeedValue(tab, higherGrade), higherGrade]);
  refreshFeedBackCom(card);
  const preview = card.getChild('btn_hero2');
  preview.offAll(page);
  preview.onClick(page, () => openPanel(PanelManageIdx.PUB_KAKU_PREVIEW, { tab }));
  drawWishes(card.getChild('list_heroshow'), tab, getOpenWishPosNumber(tab));
  drawTroop(card, shownTroopOf(pool), page);
}

/** Shows a troop type on a card. If `troop` is 0, the card shows a default troop type without a name. */
function drawTroop(card: TroopCard, troop: number, page: object): void {
  const id = troop || DEFAULT_TROOP;
  const row = TemplateReader.getTemplateById(TemplateReader.ARMY, id);
  const namePlate = card.getChild('gp_herorecruit');
  namePlate.visible = !!row && troop > 0;
  ComFunConfig.getzZICON(namePlate.getChild('lod_quality'), row?.quality ?? LOWEST_GRADE);
  namePlate.getChild('text_name').text = row?.name ?? '';
  card.getChild('com_hero').getChild('lod_halo').url = ResConfig.getHeroHaloUrl(row?.quality ?? LOWEST_GRADE);

  const picture = card.getChild('com_hero').getChild('lod_bg');
  picture.url = row ? ResConfig.getArmyBustUrl(id) : '';
  // The column `pub` has the form "x,y;scale". An empty one means position 0,0 and scale 1.
  const [position, scale] = (row?.pub || '0,0').split(';');
  const [x, y] = position.split(',').map(Number);
  picture.setXY(x, y);
  picture.setScale(Number(scale) || 1, Number(scale) || 1);

  const touchArea = card.getChild('click');
  touchArea.offAll(page);
  touchArea.onClick(page, () => openPanel(PanelManageIdx.CAMP_SHARE, { id, isPreview: true }));
}

/**
 * Id of the troop type on the card of a pool; 0 for none. In the senior pool, this is the one that a running event
 * features. Otherwise a random one of the pool's `shownGrade`, which stays the same until the tavern is closed.
 */
function shownTroopOf({ tab, randomTroopField, shownGrade }: TroopPool): number {
  const featuredTroop =
    tab === PubTab.Army_Senior && (getActivityTimelimitRecruitArmyID() || getActivityGodRecruitArmyID());
  if (featuredTroop) return featuredTroop;

  const { inst } = PubLogic;
  if (!inst[randomTroopField]) {
    const troops = getArmyFromKaku(POOL_KINDS[tab], shownGrade);
    inst[randomTroopField] = troops[Math.floor(Math.random() * troops.length)] ?? 0;
  }
  return inst[randomTroopField];
}
