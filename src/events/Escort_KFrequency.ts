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

// Players can raid carts with goods on their way over the treasure map. This page lists the carts of other players with
// their power and the rewards for a raid. The first row is the smugglers' cart, which belongs to no player and is
// always there.
//
// `UpData` lists the carts again when they have changed. `TimeUpData` updates their times every second.

const { API } = Proto;
type Row = UiOf<'AcEvent/Com_express_main2.list_expressplunder_item'>;

const RAIDS_POSSIBLE_TEXT = 1128008;
const POWER_TEXT = 106056;
/** Whether the player can raid a cart. The values are the pages of its controller `c_type`. */
enum Raid {
  POSSIBLE,
  /** The cart has already been raided as often as it is allowed. */
  LIMIT_REACHED,
  NO_RAIDS_LEFT,
}
/** Milliseconds between two requests. The server sends no message when another player's cart sets off. */
const MS_BETWEEN_REQUESTS = 30_000;
const language = TemplateReader.getLanguageById2;

/** Page with the carts that the player can raid. */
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

  /** Draws a cart with its power and the rewards for a raid. The first row shows the smugglers' cart. */
  private drawCart(index: number, item: Row): void {
    const cart = this.cartInRow(index);
    const cartRow = TemplateReader.getTemplateById(TemplateReader.EXPRESS, cart?.escortQuality ?? SYSTEM_CART);
    const isSmugglersCart = !cart;

    item.data = index;
    item.name = `raid_${index}`;
    item.setPage('c_state', isSmugglersCart);
    item.setPage('c_type', this.raidStateOf(cart));
    const power = cart?.power ?? numberSetting(Setting.SYSTEM_CART_POWER);
    item.getChild('text_power').text = language(POWER_TEXT, ComFunConfig.frameValue2(power));
    item.getChild('lod_icon').url = ResConfig.getMainInterfaceRes(cartRow?.picture ?? '');
    item.getChild('text_express_name').text = cartRow?.name ?? '';
    item.getChild('com_quality1').setPage('c_star', cartRow?.quility ?? 0);
    fillRewards(item.getChild('lst_item'), cartRow?.rewards3);

    if (cart) {
      const raidsPossible = Math.max(0, EscortData.inst.kidnapEscort - cart.kidnapEscortNum);
      item.getChild('text_own_time').text = language(RAIDS_POSSIBLE_TEXT, raidsPossible);
      item.getChild('text_name').text = cart.playerName;
    }

    const attack = item.getChild('btn_go');
    attack.offAll(this);
    // Carts of players are raided on the field map, the smugglers' cart at once.
    attack.onClick(this, () => (cart ? followCart(cart) : this.attackSmugglers()));
    this.drawTime(item);
  }

  /** Lets the player choose a team, then begins the battle against the smugglers. */
  private attackSmugglers(): void {
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nFormationID: BattleType.COMBAT_TYPE_ESCORT2,
      aryHero: heroCandidates(),
      hCallback: Callback.of(null, () =>
        ManageBasis.classes.CampaginLogic.reqBattleInfo(BattleType.COMBAT_TYPE_ESCORT2, SYSTEM_STAGE),
      ),
    });
  }

  /** Called every second. Removes carts that have arrived, and updates the times of the others. */
  private TimeUpData(): void {
    const hasArrivedCart = this.carts.some(({ estimateTime }) => estimateTime <= CharData.time);
    if (hasArrivedCart) this.UpData();
    for (const item of this.list.children) this.drawTime(item as Row);
  }

  /** Updates the time until a cart arrives, and the red dot on its button while it can be raided. */
  private drawTime(item: Row): void {
    const cart = this.cartInRow(Number(item.data));
    const canRaid = this.raidStateOf(cart) === Raid.POSSIBLE;
    item.getChild('btn_go').showRedPoint(canRaid && EscortData.inst.isShowPlunderRedDot());
    if (cart)
      item.getChild('text_time').text = language(
        Text.CART_ARRIVES_IN,
        ComFunConfig.frameTime(Math.max(0, cart.estimateTime - CharData.time)),
      );
  }

  /** The cart in a row of the list; undefined for the first row, which shows the smugglers' cart. */
  private cartInRow(index: number): EscortClasee | undefined {
    return this.carts[index - 1];
  }

  private raidStateOf(cart: EscortClasee | undefined): Raid {
    const { overKEscortNum: raidsLeft, kidnapEscort: mostRaidsOnCart } = EscortData.inst;
    if (raidsLeft <= 0) return Raid.NO_RAIDS_LEFT;
    return cart && cart.kidnapEscortNum >= mostRaidsOnCart ? Raid.LIMIT_REACHED : Raid.POSSIBLE;
  }
}
