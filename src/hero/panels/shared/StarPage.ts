import type { UiOf } from '../../../engine/ui/UiComponent';
import { ComFunConfig } from '../../../core/ComFunConfig';
import { canPay, costCount } from '../../../core/costs';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { guideDone } from '../../../core/guide';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { readProps } from '../../../core/readProps';
import { ResConfig } from '../../../core/ResConfig';
import { Callback } from '../../../engine/Callback';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showSource } from '../../../ui/widgets/costLine';
import { HeroData } from '../../heroes/HeroData';
import { gainText, showGains } from './gains';
import { countSouls, showSouls, type Souls } from './soulBar';
import { Page } from '../../../ui/framework/Page';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

type StarComponent = 'Hero3/HeroInfoUI_Star' | 'Hero3/HeroInfoUI_ArmyStar';

/** Costs and attributes of a unit's next star. At the highest star, these are the values of that star. */
export interface StarStep {
  souls: Souls;
  silver: string;
  /** Price in stones. Empty for stars below the first awakening star, which need no stones. */
  stones: string;
  /** Attributes at the current and at the next star. */
  props: [now: string, next: string];
}

type Lack = 'souls' | 'stones' | 'silver';

/** Pages of the controller "c_full": what the next star costs. */
enum CostPage {
  SOULS,
  HIGHEST_STAR,
  SOULS_AND_STONES,
}

/**
 * Raises the star of heroes and troop types for souls, stones and silver. Souls are items of the unit itself; if they
 * are too few, substitute souls can replace them. If several things are missing, `order` says which one the player is
 * told to get first.
 *
 * `setData` shows the next star with its costs, and `UpStar` requests it. The pages of heroes and of troop types define
 * the abstract functions.
 */
export abstract class StarPage<Unit extends { star: number }, K extends StarComponent> extends Page<K> {
  protected unit!: Unit;
  /** What the next star of `unit` costs and gives. */
  protected step!: StarStep;
  /** `view` with the type of the parts that the pages of heroes and of troop types have in common. */
  private readonly common: UiOf<StarComponent> = this.view;

  constructor(
    component: K,
    private readonly order: readonly Lack[],
  ) {
    super(component);
    const { common } = this;
    common.getChild('btn_Star_ltx').onClick(this, this.UpStar);
    common.getChild('com_cost').onClick(this, () => HeroData.getMoneyFrom(costCount(this.step.silver)));
    const souls = common.getChild('com_suiBar');
    const stones = common.getChild('com_suiBar2');
    for (const name of ['com_slot', 'btn_add'] as const) {
      souls.getChild(name).onClick(this, () => showSource(`${ComSlot.ITEM}:${this.step.souls.soulItem}`, false));
      stones.getChild(name).onClick(this, () => showSource(this.step.stones));
    }
    souls
      .getChild('bar_frag_long')
      .getChild('com_bubble')
      .getChild('com_item')
      .onClick(this, () => showSource(`${ComSlot.ITEM}:${this.step.souls.substituteItem}`, false));
  }

  // What the pages of heroes and of troop types define

  protected abstract stepOf(unit: Unit): StarStep;
  protected abstract drawName(unit: Unit): void;
  /** Shows which skills the next stars open or awaken. */
  protected abstract drawSkills(unit: Unit): void;
  /** Whether the button for the next star has a red dot. */
  protected abstract hasRedDot(unit: Unit): boolean;
  /** Whether a tap on the button does nothing, for example because the last request has no reply yet. */
  protected abstract isWaiting(unit: Unit): boolean;
  /** Text of the question whether substitute souls may replace the `missing` ones. */
  protected abstract question(missing: number, substitute: string): string;
  /** Requests the next star. */
  protected abstract send(unit: Unit): void;

  // Showing the next star

  protected get atTop(): boolean {
    return this.unit.star >= GameDataConfig.HERO_STAR;
  }

  /** Whether the unit has all ordinary stars. The next ones awaken its skills, and also cost stones. */
  protected get canAwaken(): boolean {
    return this.unit.star >= GameDataConfig.HERO_WITHOUT_UPSKILL;
  }

  /** Shows the unit's star, and what the next star costs and adds to the attributes. */
  setData(unit: Unit = this.unit): void {
    const { common } = this;
    this.unit = unit;
    this.step = this.stepOf(unit);
    this.drawName(unit);
    common.getChild('com_xin').setPage('c_star', unit.star);
    common.setPage('c_full', this.costPage());
    // The attributes that the present star and the next star give.
    const [nowProp, afterProp] = this.step.props.map(readProps);
    const gains = nowProp.map((bonus, i) => ({
      key: bonus.key,
      now: gainText(bonus),
      next: gainText(afterProp[i]),
    }));
    showGains(common.getChild('lst_prop'), gains, this.atTop);
    this.drawSkills(unit);
    this.refreshItem();
    this.UpdataSilver();
  }

  private costPage(): CostPage {
    if (this.atTop) return CostPage.HIGHEST_STAR;
    return this.canAwaken ? CostPage.SOULS_AND_STONES : CostPage.SOULS;
  }

  /** Shows how many of the needed souls and stones the player has. Also called when his items have changed. */
  refreshItem(): void {
    const { stones, souls } = this.step;
    showSouls(this.common.getChild('com_suiBar'), souls);
    if (stones) {
      // "type:id:count"
      const [kind, id] = stones.split(':');
      const stoneBar = this.common.getChild('com_suiBar2');
      ComSlot.setComSlot(stoneBar.getChild('com_slot'), `${kind}:${id}:0`, false).setOnClick(false);
      stoneBar.getChild('bar_frag_long').max = costCount(stones);
      stoneBar.getChild('bar_frag_long').value = CharData.getResValue(id);
    }
    this.refreshBtnState();
  }

  /** Shows how much silver the next star costs. Also called when the player's silver has changed. */
  UpdataSilver(): void {
    const cost = this.common.getChild('com_cost');
    cost.icon = ResConfig.getUItemIconUrl(this.step.silver.split(':')[1]);
    cost.title = ComFunConfig.frameColorCurrSilver(costCount(this.step.silver));
    this.refreshBtnState();
  }

  refreshBtnState(): void {
    this.common.getChild('btn_Star_ltx').showRedPoint(this.hasRedDot(this.unit));
  }

  // Requesting the next star

  /** Called when the player taps the button: requests the next star, or shows where to get what is missing. */
  UpStar(): void {
    if (!this.isWaiting(this.unit)) {
      const { souls, stones, silver } = this.step;
      const { ownCount: ownSouls, totalCount: soulsWithSubstitutes } = countSouls(souls);
      const lacks = {
        souls: soulsWithSubstitutes < souls.needed,
        stones: !!stones && !canPay(stones),
        silver: !canPay(silver),
      };
      // If several things are missing, `order` says which one the player should get first.
      const firstLack = this.order.find((kind) => lacks[kind]);
      if (firstLack === 'silver') HeroData.getMoneyFrom(costCount(silver));
      else if (firstLack === 'stones') showSource(stones);
      else if (firstLack === 'souls') HeroData.getNeedItemFrom(souls.soulItem, souls.needed);
      else if (ownSouls >= souls.needed) this.send(this.unit);
      else this.askForSubstitutes(souls.needed - ownSouls);
    }
    // Ends the tutorial's step, if it has asked for this tap.
    guideDone();
  }

  /** Asks whether substitute souls may replace the `missing` ones, then requests the next star. */
  private askForSubstitutes(missing: number): void {
    const { unit } = this;
    const { star: starNow } = unit;
    // The player agreed to one star only, which the unit may have gained while the message box was open.
    const sureToUp = () => unit.star === starNow && !this.isWaiting(unit) && this.send(unit);
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: this.question(missing, HeroData.getNameByID(this.step.souls.substituteItem)),
      okHandler: Callback.of(null, sureToUp),
    });
  }
}
