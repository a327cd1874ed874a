import { percent, propName } from '../../core/attr';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { ComponentBasis } from '../framework/ComponentBasis';
import { ComSlot } from './ComSlot';
import type { ObtainItemDialogData, RandomProp } from './ObtainItemDialogData';

type PropRow = UiOf<'Common/ObtainItem_Dialog.lst_textProp_item'>;

const FIXED_NAME_COLOR = '#80B7BC';
const FIXED_VALUE_COLOR = '#FFF7E7';

/**
 * The page of the reward window for a piece of equipment that the player has forged. It lists the attributes: first the
 * fixed ones, which all pieces of this kind have, then the random ones.
 */
export class ForgedEquipment {
  private rewards!: ObtainItemDialogData;
  private fixedProps: string[] = [];

  constructor(
    private readonly view: UiOf<'Common/ObtainItem_Dialog'>,
    private readonly window: ComponentBasis,
  ) {
    view.getChild('lst_textProp').setRenderer(this, this.drawProp);
    view.getChild('btn_equip').onClick(this, this.wearIt);
    view.getChild('com_equip').onClick(this, this.showForged);
  }

  /** Shows a piece of equipment that the player has forged, with its fixed and its random attributes. */
  show(rewards: ObtainItemDialogData): void {
    const { view } = this;
    const { Equipid: itemId, randProp: random } = rewards;
    this.rewards = rewards;
    const row = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId);
    ComSlot.setComSlot(view.getChild('com_equip'), `${ComSlot.ITEM}:${itemId}:0`).setOnClick(false);
    const name = view.getChild('text_equip');
    name.text = row?.name ?? '';
    name.color = ResConfig.getTxtQulityColor(row?.quality ?? 1);

    // The attributes stand in one or two columns, in the middle of the window.
    const fixed: string[] = ManageBasis.classes.EquipData.parseEquipProp(row?.data).prop ?? [];
    // An empty entry fills the last row of the fixed attributes, so that the random ones start in a new row.
    const isLastRowHalfEmpty = fixed.length % 2 === 1;
    this.fixedProps = isLastRowHalfEmpty ? [...fixed, ''] : [...fixed];
    const list = view.getChild('lst_textProp');
    list.numItems = this.fixedProps.length + random.length;
    list.resizeToFit();
    const columns = Math.max(fixed.length, random.length) > 1 ? 2 : 1;
    list.x = Math.round((view.width - list.roomFor(columns).width) / 2);
  }

  /** Draws an attribute of forged equipment: the fixed ones come first, then the random ones. */
  private drawProp(index: number, row: PropRow): void {
    const fixedCount = this.fixedProps.length;
    if (index < fixedCount) {
      showProp(row, this.fixedProps[index]);
      return;
    }
    const random = this.rewards.randProp[index - fixedCount];
    const isKnown = showProp(row, random.prop);
    if (isKnown) this.markRandomProp(row, random);
  }

  /** Colors a random attribute by its value, and notes if this is the highest possible one. */
  private markRandomProp(row: PropRow, { prop, isMax }: RandomProp): void {
    const name = row.getChild('text_prop');
    const amount = row.getChild('text_value');
    const percentage = row.getChild('text_valuePercent');
    const color = ManageBasis.classes.EquipData.inst.getRandPropColor(this.rewards.Equipid, prop) || FIXED_VALUE_COLOR;
    for (const field of [name, amount, percentage]) field.color = color;
    name.text = TemplateReader.getLanguageById(Text.RANDOM) + name.text;
    if (isMax) percentage.text += TemplateReader.getLanguageById(Text.HIGHEST_VALUE);
  }

  // Taps

  /** Opens the bag at the forged equipment, where the player can give it to a hero. */
  private wearIt(): void {
    ManageBasis.PanelManage.Jump(
      `-1:${PanelManageIdx.BAG_DLG}`,
      `tab:3,close:1,reopen:0,focusUid:${this.rewards.EquipUid}`,
      this.window,
    );
  }

  private showForged(): void {
    const { Equipid, EquipUid, randProp } = this.rewards;
    openPanel(PanelManageIdx.BAG_EQUIP_DETAIL, { itemID: Equipid, uid: EquipUid, randProp });
  }
}

/**
 * Shows an attribute of a piece of equipment with its value: "+25", "+10%" or both. An empty text gives an empty place
 * at the end of a row; the function then returns false.
 */
function showProp(row: PropRow, text: string): boolean {
  const name = row.getChild('text_prop');
  const amount = row.getChild('text_value');
  const percentage = row.getChild('text_valuePercent');
  const [attribute] = Object.entries(ComFunConfig.StringToAttributes(text));
  if (!attribute) {
    name.text = amount.text = percentage.text = '';
    return false;
  }
  // `base` is added to the attribute, `share` raises it in proportion.
  const [key, { type, base, Per: share }] = attribute;
  name.color = FIXED_NAME_COLOR;
  amount.color = percentage.color = FIXED_VALUE_COLOR;
  name.text = propName(key, type);
  amount.text = base ? `+${base}` : '';
  percentage.text = share ? `+${percent(share)}%` : '';
  return true;
}
