import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import type { RewardsReply } from '../CampaginLogic';
import { nextBattleOf } from '../nextBattles';
import type { BattleData } from '../sim/BattleData';

const COUNT_DOWN_SETTING = 10007;
const COUNT_TEXT = 104017;
const LAST_CITY_WITH_HIGHLIGHT = 10;
/** Value of a battle's `next` in game modes whose next battle begins after a countdown. */
const NEXT_BY_ITSELF = 2;
/** While one of these panels is open, the countdown to the next battle stops. */
const PANELS_THAT_PAUSE = [
  PanelManageIdx.COMMON_MESSAGEBOX,
  PanelManageIdx.COMMON_SOCKET_RECONNECT,
  PanelManageIdx.PLAYER_HEAD,
  PanelManageIdx.BATTLE_DATA_STATS,
  PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP,
  PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP,
  PanelManageIdx.COMMON_PHANTOM_INFOPOPUP,
  PanelManageIdx.BAG_EQUIP_DETAIL,
];

/** Page numbers of the UI controller "c_state": how the player continues. */
export enum Footer {
  CLOSE_HINT,
  NEXT_BATTLE,
  /** The footer also has a check box to skip the next battle. */
  NEXT_BATTLE_OR_SKIP,
}

/**
 * The lower part of the window after a victory, if the game mode has a next battle for the player. `judgeNextBattle`
 * decides whether he can fight it, and `show` offers it to him. In some game modes, a countdown then begins the battle
 * by itself. The countdown stops while the player looks at another window, and starts again afterwards.
 */
export class NextBattleOffer {
  private battle!: BattleData;
  /** Seconds until the countdown to the next battle appears. */
  private timeDisContinueText = 0;
  /** Seconds of the whole countdown. */
  private timeDoContinue = 0;
  /** Seconds left of the running countdown. */
  private timeDoContinueNow = 0;

  constructor(private readonly view: UiOf<'Battle/CampaignOver'>) {
    view.getChild('btn_next').onClick(this, this.nextBattle);
  }

  /** Called when the victory window opens: the button for the next battle is not offered yet. */
  prepare(battle: BattleData): void {
    this.battle = battle;
    battle.nextJudge = false;
    // "2,5": after two seconds, a countdown of five seconds begins.
    const countDown = TemplateReader.getTemplateById(TemplateReader.GAMECONFIG, COUNT_DOWN_SETTING)?.data ?? '2,5';
    [this.timeDisContinueText, this.timeDoContinue] = countDown.split(',').map(Number);
    timer.clearAll(this);
    GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, this, this.panelShown);
    GameEventManager.on(GameEventType.PANEL_HIDE_SUCCESS, this, this.panelHidden);
    stage.on('visibility', this, this.startCountDown);
  }

  /**
   * Sets `nextJudge`: whether the player is offered the next battle. He needs enough food for it, and must not have
   * reached a new level with this one.
   */
  judgeNextBattle(): void {
    const { battle } = this;
    const reply = battle.resultServer as RewardsReply | undefined;
    const { lv, armyFood } = CharData;
    battle.nextJudge = false;
    // `next`: whether this type of battle has a next one.
    if (!battle.next || !reply || SysGameConfig.GUIDE_ONGOING) return;
    const hasNewLevel = lv !== reply.level;
    if (hasNewLevel) return;
    if (lv < FunctionManage.inst.getOpenLV(FunctionManageIdx.BATTLE_NEXT)) return;
    const hasNextStage = nextBattleOf(battle.type)?.possible(battle);
    if (!hasNextStage) return;
    battle.nextJudge = armyFood >= this.foodOfNext;
  }

  private get foodOfNext(): number {
    const { type, atkBaseNow, resultServer } = this.battle;
    return HeroData.getCombatNeedFood(atkBaseNow.heroNum, type, (resultServer as RewardsReply | undefined)?.level);
  }

  /** Shows the button for the next battle, with the food that it costs. */
  show(): void {
    const { battle, view } = this;
    view.getChild('text_continue').visible = false;
    // Only in this game mode can the player get the result of the next battle without watching it.
    const canSkipNext = battle.type === BattleType.COMBAT_TYPE_FB_WJSL;
    view.setPage('c_state', canSkipNext ? Footer.NEXT_BATTLE_OR_SKIP : Footer.NEXT_BATTLE);
    view.getChild('gp_next').visible = true;
    const skipCheckBox = view.getChild('n101');
    skipCheckBox.selected = true;
    const { foodOfNext: food } = this;
    const price = view.getChild('com_food');
    price.visible = food > 0;
    price.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_FOOD);
    price.title = ComFunConfig.frameValue(food);

    const city = ManageBasis.classes.WorldMapData.getCityIdByInstanceID(battle.instId);
    // New players are led from one campaign battle to the next.
    const isHighlighted = battle.type === BattleType.COMBAT_TYPE_ZX && city <= LAST_CITY_WITH_HIGHLIGHT;
    view.getChild('btn_next').setPage('c_ani', isHighlighted);
    this.startCountDown();
  }

  /**
   * In some game modes the next battle begins by itself, unless the player is doing something else. The countdown to it
   * appears after some seconds.
   */
  private startCountDown(): void {
    this.stopCountDown();
    const { nextJudge: hasNextBattle, next: modeOfNext } = this.battle;
    const beginsByItself = hasNextBattle && modeOfNext === NEXT_BY_ITSELF;
    const isPlayerBusy = !stage.shown || PANELS_THAT_PAUSE.some((id) => ManageBasis.PanelManage.IsPanelShow(id));
    if (!beginsByItself || isPlayerBusy) return;
    const { timeDisContinueText: secondsUntilCountDown } = this;
    timer.once(secondsUntilCountDown * 1000, this, this.beginCountDown);
  }

  private beginCountDown(): void {
    this.timeDoContinueNow = this.timeDoContinue;
    this.countDown();
    timer.loop(1000, this, this.countDown);
  }

  /** Shows the seconds until the next battle begins, and starts it when they have passed. */
  private countDown(): void {
    if (this.timeDoContinueNow <= 0) {
      this.nextBattle();
      return;
    }
    const text = this.view.getChild('text_djs');
    text.visible = true;
    text.text = TemplateReader.getLanguageById2(COUNT_TEXT, this.timeDoContinueNow);
    this.timeDoContinueNow--;
  }

  stopCountDown(): void {
    timer.clear(this, this.beginCountDown);
    timer.clear(this, this.countDown);
    this.view.getChild('text_djs').visible = false;
  }

  private panelShown(panel: { panelID: number }): void {
    if (PANELS_THAT_PAUSE.includes(panel.panelID)) this.stopCountDown();
  }

  private panelHidden(panel: { panelID: number }): void {
    if (PANELS_THAT_PAUSE.includes(panel.panelID)) this.startCountDown();
  }

  nextBattle(): void {
    this.stopCountDown();
    const skipsBattle = this.view.getChild('n101').selected;
    nextBattleOf(this.battle.type)?.start(this.battle, skipsBattle);
  }

  /** Called when the window closes. */
  end(): void {
    timer.clearAll(this);
    GameEventManager.offAllCaller(this);
    stage.offAllCaller(this);
  }
}
