import { targetsOf } from '../diligenceTracks';
import { ComFunConfig } from '../../core/ComFunConfig';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityCultivateLogic } from '../ActivityCultivateLogic';
import { WAITING } from '../ActivityItemInfo';
import { productOfStage } from '../pages/stageProduct';
import { drawSaleButton } from '../stateButton';
import type { ObtainDoubleItem_DialogData } from './ObtainDoubleItem_DialogData';

/** Shows a free reward that was just claimed, next to the paid rewards that the player can unlock. */
export class ObtainDoubleItem_Dialog extends QF_Window<'Welfare/com_diligence_layer'> {
  constructor() {
    super('Welfare/com_diligence_layer', { maskAlpha: 0.9 });
    this.view.getChild('btn_confirm').onClick(this, this.closeInterface);
  }

  /** Shows the free rewards that were claimed, and the paid rewards that the player can unlock in the same stage. */
  override onDisplay(record: ObtainDoubleItem_DialogData): boolean {
    super.onDisplay(record);
    this.view.getChild('ani_title').playOnce();
    const { item: claimedRewards, Showitem: paidRewards, type: track, tab: stage } = record;
    fillRewards(this.view.getChild('lst_item'), claimedRewards.join(','));
    fillRewards(this.view.getChild('lst_item2'), ComFunConfig.combineAry(paidRewards).join(','));
    // Later claims in the same stage do not show this offer again.
    ActivityCultivateLogic.ActiveOnceShow[`${track}:${stage}`] = true;
    this.showPurchase(track, stage);
    return true;
  }

  /** Shows the button that buys the paid rewards of a diligence track's stage, if they are for sale. */
  private showPurchase(track: number, stage: number): void {
    const product = productOfStage(track, stage);
    const [firstTarget] = targetsOf(track, stage);
    const button = this.view.getChild('btn_tryagain');
    button.visible = !!product && !!firstTarget;
    if (!product || !firstTarget) return;
    drawSaleButton(button, WAITING, { product: product.id, ext: String(firstTarget.id) });
    // A tap begins the payment, and also closes this window.
    button.offAll(this);
    button.onClick(this, this.closeInterface);
  }
}
