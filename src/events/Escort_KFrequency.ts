import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { Page } from '../ui/framework/Page';
import { fillRewards } from '../ui/widgets/rewardStrip';
import type { EscortClasee } from './EscortClasee';
import { EscortData } from './EscortData';
import { EscortLogic } from './EscortLogic';
import { SYSTEM_CART, SYSTEM_STAGE } from './escortRules';
import { followCart } from './followCart';

const { API } = Proto;
type Row = UiOf<'AcEvent/Com_express_main2.list_expressplunder_item'>;

const RAIDS_POSSIBLE_TEXT = 1128008;
const POWER_TEXT = 106056;
const FREE = 0;
const RAIDED = 1;
const NONE_LEFT = 2;
/** Milliseconds between two requests. The server sends no message when another player's cart sets off. */
const MS_BETWEEN_REQUESTS = 30_000;
const language = TemplateReader.getLanguageById2;

/** Carts that the player can raid. The first row is the smugglers' cart. */
export class Escort_KFrequency extends Page<'AcEvent/Com_express_main2'> {
  private readonly list = this.view.getChild('list_expressplunder');
  private carts: EscortClasee[] = [];

  constructor() {
    super('AcEvent/Com_express_main2');
    this.list.setVirtual();
    this.list.setRenderer(this, this.drawCart);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.onMsg(API.ProtoEscort_EscortGetBaseEscortInfoReq, this, this.UpData);
    GameEventManager.onMsg(API.ProtoEscort_EscortGetAllEscortMarchRouteInfoReq, this, this.UpData);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.TimeUpData);
    timer.loop(MS_BETWEEN_REQUESTS, this, EscortLogic.sendGetAllEscortMarchRouteInfo);
    this.UpData();
    return true;
  }

  UpData(): void {
    const { overKEscortNum, maxKEscortNum, AllEscortRouteArr } = EscortData.inst;
    this.carts = AllEscortRouteArr;
    this.view.getChild('text_plunder_num').text = language(Text.RAIDS_LEFT, overKEscortNum, maxKEscortNum);
    this.list.numItems = this.carts.length + 1;
  }

  private stateOf(cart: EscortClasee | undefined): number {
    const { overKEscortNum, kidnapEscort } = EscortData.inst;
    if (overKEscortNum <= 0) return NONE_LEFT;
    return cart && cart.kidnapEscortNum >= kidnapEscort ? RAIDED : FREE;
  }

  private drawCart(index: number, item: Row): void {
    const cart: EscortClasee | undefined = this.carts[index - 1];
    const row = TemplateReader.getTemplateById(TemplateReader.EXPRESS, cart?.escortQuality ?? SYSTEM_CART);
    item.data = index;
    item.name = `raid_${index}`;
    item.setPage('c_state', cart ? 0 : 1);
    item.setPage('c_type', this.stateOf(cart));
    const power = cart?.power ?? numberSetting(Setting.SYSTEM_CART_POWER);
    item.getChild('text_power').text = language(POWER_TEXT, ComFunConfig.frameValue2(power));
    item.getChild('lod_icon').url = ResConfig.getMainInterfaceRes(row?.picture ?? '');
    item.getChild('text_express_name').text = row?.name ?? '';
    item.getChild('com_quality1').setPage('c_star', row?.quility ?? 0);
    fillRewards(item.getChild('lst_item'), row?.rewards3);
    if (cart) {
      item.getChild('text_own_time').text = language(
        RAIDS_POSSIBLE_TEXT,
        Math.max(0, EscortData.inst.kidnapEscort - cart.kidnapEscortNum),
      );
      item.getChild('text_name').text = cart.playerName;
    }
    const attack = item.getChild('btn_go');
    attack.offAll(this);
    attack.onClick(this, () => (cart ? followCart(cart) : this.attackSmugglers()));
    this.drawTime(item);
  }

  private TimeUpData(): void {
    if (this.carts.some(({ estimateTime }) => estimateTime <= CharData.time)) this.UpData();
    for (const item of this.list.children) this.drawTime(item as Row);
  }

  private drawTime(item: Row): void {
    const cart: EscortClasee | undefined = this.carts[Number(item.data) - 1];
    item.getChild('btn_go').showRedPoint(this.stateOf(cart) === FREE && EscortData.inst.isShowPlunderRedDot());
    if (cart)
      item.getChild('text_time').text = language(
        Text.CART_ARRIVES_IN,
        ComFunConfig.frameTime(Math.max(0, cart.estimateTime - CharData.time)),
      );
  }

  private attackSmugglers(): void {
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nFormationID: BattleType.COMBAT_TYPE_ESCORT2,
      aryHero: heroCandidates(),
      hCallback: Callback.of(null, () =>
        ManageBasis.classes.CampaginLogic.reqBattleInfo(BattleType.COMBAT_TYPE_ESCORT2, SYSTEM_STAGE),
      ),
    });
  }
}
