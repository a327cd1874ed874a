import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityCultivateLogic } from '../ActivityCultivateLogic';
import { WAITING } from '../ActivityItemInfo';
import { drawSaleButton } from '../stateButton';
import type { ObtainDoubleItem_DialogData } from './ObtainDoubleItem_DialogData';

/** Shows a free reward that was just claimed, next to the paid rewards that the player can unlock. */
export class ObtainDoubleItem_Dialog extends QF_Window<'Welfare/com_diligence_layer'> {
  constructor() {
    super('Welfare/com_diligence_layer', { maskAlpha: 0.9 });
    this.view.getChild('btn_confirm').onClick(this, this.closeInterface);
  }

  override onDisplay(record: ObtainDoubleItem_DialogData): boolean {
    super.onDisplay(record);
    const { item, Showitem, type, tab } = record;
    fillRewards(this.view.getChild('lst_item'), item.join(','));
    fillRewards(this.view.getChild('lst_item2'), ComFunConfig.combineAry(Showitem).join(','));
    ActivityCultivateLogic.ActiveOnceShow[`${type}:${tab}`] = true;
    const product = TemplateReader.getTemplateArray(TemplateReader.RECHARGE).find(
      ({ fun }) => fun === 100 * type + tab,
    );
    const [first] = ActivityCultivateLogic.targetsOf(type, tab);
    const button = this.view.getChild('btn_tryagain');
    button.visible = !!product && !!first;
    if (!product || !first) return true;
    drawSaleButton(button, WAITING, { product: product.id, ext: String(first.id) });
    button.offAll(this);
    button.onClick(this, this.closeInterface);
    return true;
  }
}
