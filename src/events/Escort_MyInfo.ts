import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { Page } from '../ui/framework/Page';
import { BubblePosition } from '../ui/widgets/CommonBoxReviewData';
import { fillRewards } from '../ui/widgets/rewardStrip';
import type { EscortClasee } from './EscortClasee';
import { EscortData } from './EscortData';
import { EscortLogic } from './EscortLogic';
import { followCart } from './followCart';
import { IsDoubleHours, getRecentDoubleHours } from './escortDoubleHours';

// The player's own carts with goods on the treasure map. He can follow a cart on the map, and unload it after its
// arrival. His carts also give him experience, for which he gets awards.
//
// Everything is drawn again every second (`UpData`), because the carts move.

const { API } = Proto;
const RAIDED_TEXT = 1128105;
const DOUBLE_TEXT = 1128106;
const DOUBLE_FROM_TEXT = 1128107;
/** State of an award. The values are the pages of its controller `c_state`. */
enum Award {
  NOT_REACHED,
  CLAIMABLE,
  TAKEN,
}

/** Page with the player's own carts, and the awards for his experience. */
export class Escort_MyInfo extends Page<'AcEvent/Com_express_main1'> {
  private carts: EscortClasee[] = [];
  private readonly awards = TemplateReader.getTemplateArray(TemplateReader.EXPRESS_REWARD);

  constructor() {
    super('AcEvent/Com_express_main1');
    this.view.getChild('list_express').setRenderer(this, this.drawCart);
    this.view.getChild('list_award').setRenderer(this, this.drawAward);
    this.view.getChild('btn_send').onClick(this, () => openPanel(PanelManageIdx.ESCORT_CREATE_TEAM));
  }

  /** Shows the page, and updates it every second and after each change of the player's carts or awards. */
  override onDisplay(): boolean {
    super.onDisplay();
    for (const code of [
      API.ProtoEscort_EscortGetBaseEscortInfoReq,
      API.ProtoEscort_EscortReceiveEscortAwardReq,
      API.ProtoEscort_EscortGetAllEscortMarchRouteInfoReq,
      API.ProtoEscort_EscortReceiveEscortLvAwardReq,
    ])
      GameEventManager.onMsg(code, this, this.UpData);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.UpData);
    this.UpData();
    return true;
  }

  /** Shows the player's carts in the order of their arrival, his awards, and how many carts he can still send today. */
  UpData(): void {
    const { view } = this;
    const data = EscortData.inst;
    this.carts = data.MyEscortRouteArr.sort((a, b) => a.estimateTime - b.estimateTime);
    const hasNoCart = !this.carts.length;
    view.setPage('c_type', hasNoCart);
    view.getChild('list_express').numItems = this.carts.length;
    view.getChild('list_award').numItems = this.awards.length;
    view.getChild('text_exp').text = String(data.escortExp);
    view.getChild('text_num').text = TemplateReader.getLanguageById2(
      Text.ESCORTS_LEFT,
      data.overEscortNum,
      data.maxEscortNum,
    );
    view.getChild('btn_send').enabled = data.overEscortNum > 0;

    // Rewards are doubled in certain hours. Outside of them, the page shows when the next ones begin.
    const { startStr: start, endStr: end } = getRecentDoubleHours(CharData.time);
    view.getChild('text_double').text = IsDoubleHours()
      ? TemplateReader.getLanguageById(DOUBLE_TEXT)
      : TemplateReader.getLanguageById2(DOUBLE_FROM_TEXT, start, end);
  }

  /** Draws a cart of the player. He can follow it on the field map, and unload it after its arrival. */
  private drawCart(index: number, item: UiOf<'AcEvent/Com_express_main1.list_express_item'>): void {
    const cart = this.carts[index];
    const row = TemplateReader.getTemplateById(TemplateReader.EXPRESS, cart.escortQuality);
    const secondsLeft = cart.rewardTime - CharData.time;
    const hasArrived = secondsLeft <= 0;

    item.name = `cart_${cart.escortUid}`;
    item.setPage('c_state', hasArrived);
    item.getChild('lod_icon').url = ResConfig.getMainInterfaceRes(row?.picture ?? '');
    item.getChild('text_name').text = row?.name ?? '';
    item.getChild('com_star').setPage('c_star', cart.escortQuality);
    const raids = item.getChild('text_raids');
    raids.visible = cart.kidnapEscortNum > 0;
    raids.text = TemplateReader.getLanguageById2(RAIDED_TEXT, cart.kidnapEscortNum);
    fillRewards(item.getChild('lst_item'), cart.rewardStr);
    item.getChild('text_time').text = TemplateReader.getLanguageById2(
      Text.CART_ARRIVES_IN,
      ComFunConfig.frameTime(secondsLeft),
    );

    const follow = item.getChild('btn_go');
    const unload = item.getChild('btn_take');
    follow.offAll(this);
    follow.onClick(this, () => followCart(cart));
    unload.offAll(this);
    unload.onClick(this, () => EscortLogic.sendReceiveEscortAward(cart.escortUid));
  }

  /** Draws an award for experience. A tap claims it, or shows what it contains if it cannot be claimed. */
  private drawAward(index: number, item: UiOf<'AcEvent/Com_express_main1.list_award_item'>): void {
    const { id: experienceNeeded, reward } = this.awards[index];
    const state = awardState(experienceNeeded);
    item.name = `award_${experienceNeeded}`;
    item.setPage('c_state', state);
    item.getChild('title').text = String(experienceNeeded);
    item.showRedPoint(state === Award.CLAIMABLE);
    item.offAll(this);
    item.onClick(this, () => {
      if (state === Award.CLAIMABLE) EscortLogic.sendReceiveEscortLvAward(experienceNeeded);
      else
        openPanel(PanelManageIdx.COMMON_BOXREVIEW, {
          title: TemplateReader.getLanguageById(Text.CART_REWARDS),
          reward,
          BoxCom: item,
          ArrowState: BubblePosition.ABOVE,
        });
    });
  }
}

/** The id of an award is the experience that it needs. */
function awardState(id: number): Award {
  const { escortRewardMap: claimedAwards, escortExp } = EscortData.inst;
  if (claimedAwards.get(id)) return Award.TAKEN;
  return id <= escortExp ? Award.CLAIMABLE : Award.NOT_REACHED;
}
