import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { RechargeTab } from '../core/RechargeTab';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { dailyVisits } from '../hero/heroes/dailyVisits';
import { SoulUse } from '../hero/heroes/SoulUse';
import { Proto } from '../proto/Proto';
import { ItemEffectTweenData } from '../ui/framework/ItemEffectTweenData';
import { ComSlot } from '../ui/widgets/ComSlot';
import { rewardTarget } from '../ui/widgets/flyRewards';
import type { HeroFightingData } from './HeroFightingData';
import { WorldMapLogic } from './WorldMapLogic';
import type { WMapHeroFightingUI } from './WMapHeroFightingUI';

const { API } = Proto;
const VISITS_LEFT_TEXT = 502008;
const FREE_A_DAY_TEXT = 110104;
const VISIT_TIMES_TEXT = 502009;
const MORE_WITH_VIP_TEXT = 501078;
const NO_VISIT_LEFT_TEXT = 501077;
/** Title of the button that leads to the hero's own page. */
const UPGRADE_TEXTS: Record<number, TextId> = {
  [SoulUse.ACTIVATE]: 204025,
  [SoulUse.RAISE_STAR]: 204026,
  [SoulUse.RAISE_UNION]: 212080,
};
const MS_BETWEEN_FLIGHTS = 300;
const VISITS_AT_ONCE = 10;

/** Pages of the controller `Show`: how the player can visit the hero. */
enum Visits {
  PAID,
  /** The player must win all stages against the hero first. */
  LOCKED,
  FREE,
}

/** Souls of a hero as a reward: "type:item:count". */
const soul = (item: unknown, count = 1) => `${GameDataConfig.COST_TYPE_ITEM}:${item}:${count}`;

/**
 * Visits to the hero of a city, a part of the window with his stages. Each visit brings a soul of the hero; the player needs
 * his souls to activate and improve him.
 *
 * Each day, the player first makes his free visits (`baifangFreeTimes` are left), then paid ones (`baifangTimes` are left),
 * which cost items. A tap sends the request (`selectBaiFan`), and the reply lets the souls fly to the player's bag
 * (`visitEvent`).
 */
export class HeroVisits {
  /** How many souls of each hero must still fly to the bag. */
  private readonly flyingSouls: HeroFightingData[] = [];

  constructor(
    private readonly window: WMapHeroFightingUI,
    private readonly view: UiOf<'WolrdMap/WMapHeroFightingUI'>,
  ) {
    view.getChild('baifang_ltx').onClick(this, this.selectBaiFan, [1]);
    view.getChild('baifang10_ltx').onClick(this, this.selectBaiFan, [VISITS_AT_ONCE]);
    for (const name of ['com_cost_gold', 'com_cost_gold2', 'com_costMore'] as const)
      view.getChild(name).icon = ComFunConfig.getIconUrl(GameDataConfig.RESOURCE_ID_VISIT);
  }

  /** Called when the window opens. */
  begin(): void {
    GameEventManager.onMsg(API.ProtoInstance_InstanceVisitReq, this, this.visitEvent);
    // Replies that change the number of visits or the hero's souls.
    for (const message of [
      API.ProtoInstance_InstanceGetInstInfoReq,
      API.ProtoHero_HeroUpStarReq,
      API.ProtoHero_UpgradeHeroAttackReq,
      API.ProtoHero_HeroAttackResetReq,
    ])
      GameEventManager.onMsg(message, this, this.ShowVisitInfo);
  }

  /** Called when the window closes. */
  end(): void {
    timer.clearAll(this);
    GameEventManager.offAllCaller(this);
    this.flyingSouls.length = 0;
  }

  /** Shows how often the player can visit the hero today, and what he has of the hero's souls. */
  ShowVisitInfo(): void {
    const { progress, hero, city } = this.window;
    if (!progress || !hero || !city) return;
    const { view } = this;
    const { baifangFreeTimes: freeVisitsLeft, baifangTimes: paidVisitsLeft } = progress;
    const { freetime: freeVisitsPerDay } = city;
    const countsText = ComFunConfig.frameAbridgeColorCurrNoZero;
    view.getChild('baifangNum').text =
      TemplateReader.getLanguageById2(VISITS_LEFT_TEXT) + countsText(paidVisitsLeft, dailyVisits());
    view.getChild('text_free').text = TemplateReader.getLanguageById2(
      Text.FREE_VISITS,
      countsText(freeVisitsLeft, freeVisitsPerDay),
    );
    view.getChild('ltx0').text = TemplateReader.getLanguageById2(FREE_A_DAY_TEXT, freeVisitsPerDay);

    // Visits are unlocked when the player has won all stages against the hero. Free visits come before paid ones.
    const hasWonAllStages = (progress.ordinaryStar[this.window.stages.length - 1] ?? 0) > 0;
    const canVisitFree = hasWonAllStages && freeVisitsLeft > 0;
    const unlockedPage = canVisitFree ? Visits.FREE : Visits.PAID;
    view.setPage('Show', hasWonAllStages ? unlockedPage : Visits.LOCKED);
    for (const name of ['baifang_ltx', 'baifang10_ltx'] as const) view.getChild(name).setPage('c_ani', canVisitFree);

    // What one visit and several visits cost, and what the player has.
    const { frameValue } = ComFunConfig;
    const visitsAtOnce = this.possibleVisits(VISITS_AT_ONCE) || 1;
    view.getChild('com_cost_gold').title = frameValue(ComFunConfig.getOwned(GameDataConfig.RESOURCE_ID_VISIT));
    view.getChild('com_cost_gold2').title = frameValue(this.CurrVisitConsume);
    view.getChild('com_costMore').title = frameValue(visitsAtOnce * this.CurrVisitConsume);
    view.getChild('baifang10_ltx').title = TemplateReader.getLanguageById2(VISIT_TIMES_TEXT, visitsAtOnce);

    this.showSouls(hero);
  }

  /** Shows the souls that the player has and needs, and a button to the hero's own page if he can be improved now. */
  private showSouls(hero: RowOf<typeof TemplateReader.HERO>): void {
    const { view } = this;
    const heroes = ManageBasis.classes.HeroData;
    // What the player can use the souls for now, for example the hero's next star.
    const possibleUse = heroes.getHeroLocaStates(hero.id);
    const upgradeText = UPGRADE_TEXTS[possibleUse];
    view.getChild('gp_tips').visible = !!upgradeText;
    if (upgradeText) view.getChild('btn_JumpHeroUI').title = TemplateReader.getLanguageById2(upgradeText);
    const owned = ComFunConfig.getOwned(hero.needSoul);
    const needed = heroes.getHeroSoulNeedNum(hero.id);
    const slot = view.getChild('com_slot_hero');
    ComSlot.setComSlot(slot, soul(hero.needSoul, owned)).showNum(true);
    slot.getChild('text_num').text = needed > 0 ? `${owned}/${needed}` : String(owned);
  }

  /** Number of items that a paid visit costs. */
  private get CurrVisitConsume(): number {
    // `visitNum` is "type:item:count".
    return Number(this.window.hero?.visitNum.split(':')[2]) || 1;
  }

  /** Number of paid visits for which the player has enough items. */
  private get affordableVisits(): number {
    return Math.floor(ComFunConfig.getOwned(GameDataConfig.RESOURCE_ID_VISIT) / this.CurrVisitConsume);
  }

  /** Number of visits that the player can make with one tap, at most `most`: only free ones, or only paid ones. */
  private possibleVisits(most: number): number {
    const { baifangFreeTimes: freeVisitsLeft = 0, baifangTimes: paidVisitsLeft = 0 } = this.window.progress ?? {};
    if (freeVisitsLeft > 0) return Math.min(most, freeVisitsLeft);
    return Math.max(0, Math.min(most, this.affordableVisits, paidVisitsLeft));
  }

  /** Visits the hero up to `most` times, or tells the player how he can get more visits. */
  selectBaiFan(most: number): void {
    const { progress, record } = this.window;
    if (!progress || !record) return;
    const visits = this.possibleVisits(most);
    if (!visits) {
      this.offerMoreVisits();
      return;
    }
    WorldMapLogic.sendVisit(record.cityId, visits);
    if (!SysGameConfig.GUIDE_ONGOING) return;
    // "GuideMask" reports only the tap. `WorldMapLogic.recvVisit` ends the tutorial step after the reply.
    GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESS, ['GuideMask']);
    // Closes the mask that has asked the player for this tap.
    GameEventManager.event(GameEventType.GUIDE_PLAYANIMATION);
  }

  /** Shows how the player can get more visits: with items, or with a VIP level that allows more visits a day. */
  private offerMoreVisits(): void {
    if (this.affordableVisits <= 0) {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_VISIT });
      return;
    }
    const visitsOfVipLevels = TemplateReader.getTemplateArray(TemplateReader.VIP).map(
      ({ visitTimes }) => visitTimes || 0,
    );
    const canVipRaiseLimit = dailyVisits() < Math.max(0, ...visitsOfVipLevels);
    if (!canVipRaiseLimit) {
      prompt(NO_VISIT_LEFT_TEXT);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById2(MORE_WITH_VIP_TEXT),
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP })),
    });
  }

  /** The server has confirmed `requestVisitNum` visits: lets as many souls fly to the player's bag. */
  private visitEvent({ requestVisitNum: visits }: { requestVisitNum: number }): void {
    const heroID = this.window.hero?.id ?? 0;
    const lastGroup = this.flyingSouls.at(-1);
    if (lastGroup?.heroID === heroID) lastGroup.num += visits;
    else this.flyingSouls.push({ heroID, num: visits });
    timer.loop(MS_BETWEEN_FLIGHTS, this, this.animateNextSoul);
    this.ShowVisitInfo();
  }

  /** Lets one soul fly to the player's bag. Called at intervals until all have arrived. */
  private animateNextSoul(): void {
    const [souls] = this.flyingSouls;
    if (!souls) {
      timer.clear(this, this.animateNextSoul);
      return;
    }
    ManageBasis.TweenEffect.createGetItemEffect(
      Object.assign(new ItemEffectTweenData(), {
        data: soul(TemplateReader.getTemplateById(TemplateReader.HERO, souls.heroID)?.needSoul),
        dropCom: this.view.getChild('gra_dropCom'),
        targetCom: rewardTarget(),
      }),
    );
    souls.num--;
    if (souls.num <= 0) this.flyingSouls.shift();
    if (!this.flyingSouls.length) timer.clear(this, this.animateNextSoul);
  }
}
