import { ComFunConfig } from '../../core/ComFunConfig';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { ownedCount } from '../BagData';
import { EquipData } from '../EquipData';
import { itemRow } from '../itemRow';
import { nameItem } from '../names';
import { UiText } from '../../engine/ui/UiText';
import type { RewardItem } from '../BagItem';

// The piece that the player forges, in the window to forge it.

/** Id of the text "Any quality". The ids of the texts for the single qualities follow it. */
const ANY_QUALITY_TEXT = 703077;

/** Shows the piece in one of its qualities. */
export function showPiece(view: UiOf<'Smithy/Forge'>, piece: number, quality: number): void {
  const entry = `${ComSlot.ITEM}:${piece}:0`;
  const card = view.getChild('com_equpi');
  nameItem(card.getChild('text_name'), itemRow(piece));
  ComSlot.setComSlot(card.getChild('com_itemCircle'), entry).setOnClick(false);
  const tips = view.getChild('com_propEquipTips');
  ComSlot.setComSlot(tips.getChild('btn_item'), entry).setOnClick(false);
  tips.getChild('window').getChild('lod_bg_b').url = ResConfig.getWindowGrade(quality);
}

/** Lists the piece in all its qualities, with its attributes and whether the player owns it. */
export function listPieces(view: UiOf<'Smithy/Forge'>, pieces: readonly RewardItem[]): void {
  const list = view.getChild('com_propEquipTips').getChild('lst_prop');
  list.itemRenderer = (index: number, line: UiOf<'Smithy/Forge.com_propEquipTips.lst_prop_item'>) => {
    const { itemID: piece } = pieces[index];
    const row = itemRow(piece);
    line.setPage('c_obtain', ownedCount(piece) > 0);
    nameQuality(line.getChild('title'), row?.quality ?? 1);
    line.getChild('text_prop').text = attributesOf(row?.data ?? '');
  };
  list.numItems = pieces.length;
}

/** Text with the fixed attributes of a piece and the number of its random ones, from "fixed attributes;random groups". */
function attributesOf(data: string): string {
  const fixed = EquipData.parseEquipProp(data).prop.map((text) => ComFunConfig.StringToPropStr(text).join(' '));
  const randomCount = splitList(data.split(';')[1]).length;
  const random = randomCount ? [TemplateReader.getLanguageById(Text.RANDOM_ATTRIBUTES, [randomCount])] : [];
  return [...fixed, ...random].join(', ');
}

/** Writes the name of a quality, in the colour of the quality. */
export function nameQuality(title: UiText, quality: number): void {
  title.text = TemplateReader.getLanguageById((ANY_QUALITY_TEXT + quality) as TextId);
  title.color = ComFunConfig.getColorOfQuality(quality);
}
