import { TemplateReader } from '../../core/TemplateReader';
import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { obstacleOf } from '../../ui/widgets/itemSources';
import { linkParameters } from '../../ui/widgets/sourceLinks';
import type { Source } from '../../ui/widgets/sourcePlaces';
import type { Exchange } from '../exchangeRow';

// The list of the items that exchange offers cost, and of the places where the player finds them.

type SourceItem = UiOf<'Welfare/TimeExchange.com_tips.lst_item_item'>;
type SourceLink = UiOf<'Welfare/TimeExchange.com_tips.lst_item_item.lst_tips_item'>;

// Heights in the list of sources, in pixels
const LINK_HEIGHT = 50;
const LEAST_LINKS_HEIGHT = 30;
/** Height of an item without its links. */
const ITEM_HEIGHT = 70;

const SOURCE_TEXT = 108197;

/** Lists all items that the offers cost, and where the player finds them. */
export function drawSources(view: UiOf<'Welfare/TimeExchange.com_tips'>, offers: readonly Exchange[]): void {
  const costs = offers.flatMap(({ cost }) => splitList(cost).map((entry) => entry.split(':').map(Number)));
  const itemIds = [...new Set(costs.map(([, id]) => id))];
  const list = view.getChild('lst_item');
  list.itemRenderer = (index: number, item: SourceItem) => {
    const id = itemIds[index];
    const highestCount = Math.max(...costs.filter(([, costId]) => costId === id).map(([, , count]) => count));
    drawItem(item, id, highestCount);
  };
  list.numItems = itemIds.length;
}

/** Draws a required item with the links to its sources. The row is as high as the links need it. */
function drawItem(item: SourceItem, id: number, needed: number): void {
  const row = itemRow(id);
  ComSlot.setComSlot(item.getChild('com_slot'), `${ComSlot.ITEM}:${id}:0`, false);
  item.getChild('text_name').text = row?.name ?? '';
  item.getChild('text_num').text = TemplateReader.getLanguageById2(Text.IN_STOCK, CharData.getResValue(id));

  const sources = TemplateReader.getDropFromById(row?.drop ?? '') ?? [];
  const links = item.getChild('lst_tips');
  links.itemRenderer = (index: number, link: SourceLink) => onRenderPathItem(link, sources[index], id, needed);
  links.numItems = sources.length;
  links.height = Math.max(sources.length * LINK_HEIGHT, LEAST_LINKS_HEIGHT);
  item.height = ITEM_HEIGHT + links.height;
}

/** Draws the link to a source. If the player cannot go there yet, a tap shows why. */
function onRenderPathItem(link: SourceLink, source: Source, item: number, needed: number): void {
  link.getChild('text_tips').text = TemplateReader.getLanguageById2(SOURCE_TEXT, source.name);
  const button = link.getChild('btn_in');
  button.offAll(button);
  button.onClick(button, () => {
    const obstacle = obstacleOf(source, item);
    if (obstacle) prompt(obstacle);
    else ManageBasis.PanelManage.Jump(source.pl_id, linkParameters(source, item, needed, null));
  });
}
