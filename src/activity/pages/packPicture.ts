import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList, splitPlaces } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';

// The picture of a pack on the page `ActivityDirectShopingGift`. The column `heroid` names heroes, troop types or
// beasts, as in "1009,103". The length of an id tells what it belongs to.

type Item = UiOf<'TimeDirect/TimeDirect.lst_item_item'>;

/** Value of the column `funid` of items that teach a tactic. */
const TEACHES_TACTIC = GameDataConfig.ITEM_USE_FUNID_42;
// Lengths of the ids in the column `heroid`. Ids of beasts have other lengths.
const HERO_DIGITS = 4;
const TROOP_DIGITS = 3;

/** Pages of the controller `c_hero`. */
enum Picture {
  NONE,
  HERO_OR_TROOP,
  BEAST,
  TACTIC,
}

enum Figure {
  HERO,
  TROOP,
  BEAST,
}

/**
 * Shows the hero, troop or beast of a pack, or else the tactic that the pack contains. Other packs have a picture of
 * their own. A pack with several pictures shows the next one each time the page opens; `visit` counts the times.
 */
export function drawPicture({ heroid, tips, rewards, icon }: RowOf<'TimeDirect_1'>, item: Item, visit: number): void {
  const ids = splitList(heroid);
  const index = visit % Math.max(ids.length, 1);
  const id = ids[index] ?? '';
  item.getChild('text_tips').text = splitPlaces(tips)[index] ?? '';
  item.getChild('lod_ani').url = '';
  item.getChild('lod_icon').url = ResConfig.getActionGiftIcon(icon);

  const figure = item.getChild('com_hero').getChild('lod_hero');
  figure.visible = !!id;
  // Removes the figure that the item has shown before.
  figure.url = '';
  if (id) drawFigure(id, item);
  else drawTactic(rewards, item);
}

/** Shows the hero, troop type or god beast with this id on the card of a pack. */
function drawFigure(id: string, item: Item): void {
  const figure = item.getChild('com_hero').getChild('lod_hero');
  const kind = kindOf(id);
  if (kind === Figure.HERO) ComFunConfig.createHeroSpineAni(figure, null, id);
  else if (kind === Figure.TROOP) figure.url = ResConfig.getArmyBustUrl(id);
  else figure.url = ResConfig.getHorseImgUrl(id);
  item.setPage('c_hero', kind === Figure.BEAST ? Picture.BEAST : Picture.HERO_OR_TROOP);
  // This button is visible only for beasts.
  const describeBeast = item.getChild('btn_tips');
  describeBeast.offAll(describeBeast);
  describeBeast.onClick(describeBeast, onClickShowHorse, [Number(id)]);
}

/** What an id in the column `heroid` means, by its length. */
function kindOf(id: string): Figure {
  if (id.length === HERO_DIGITS) return Figure.HERO;
  return id.length === TROOP_DIGITS ? Figure.TROOP : Figure.BEAST;
}

function onClickShowHorse(beast: number): void {
  openPanel(PanelManageIdx.TEMPLE_GODBEASTLLLUSTRATION, { tab: beast });
}

/** Shows the tactic that an item in a pack teaches, if any item does. */
function drawTactic(packContents: string, item: Item): void {
  const [fixedRewards] = packContents.split('|');
  const itemIds = splitList(fixedRewards).map((reward) => reward.split(':')[1]);
  const book = itemIds.map((id) => itemRow(id)).find((row) => row?.funid === TEACHES_TACTIC);
  const tactic = book && TemplateReader.getTemplateById(TemplateReader.METHOD, book.data);
  item.setPage('c_hero', tactic ? Picture.TACTIC : Picture.NONE);
  if (!tactic) return;
  item.getChild('text_tips').text = tactic.name;
  item.getChild('lod_ani').url = ResConfig.getTacticalIcon(tactic.icon);
}
