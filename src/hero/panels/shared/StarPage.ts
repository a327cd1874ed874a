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

/**
 * Raises the star of heroes and troop types for souls, stones and silver. If several of them are missing, `order` says
 * which one the player is told to get first.
 */
export abstract class StarPage<Unit extends { star: number }, K extends StarComponent> extends Page<K> {
  protected unit!: Unit;
  protected step!: StarStep;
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
      souls.getChild(name).onClick(this, () => showSource(`${ComSlot.ITEM}:${this.step.souls.own}`, false));
      stones.getChild(name).onClick(this, () => showSource(this.step.stones));
    }
    souls
      .getChild('bar_frag_long')
      .getChild('com_bubble')
      .getChild('com_item')
      .onClick(this, () => showSource(`${ComSlot.ITEM}:${this.step.souls.substitute}`, false));
  }

  protected get atTop(): boolean {
    return this.unit.star >= GameDataConfig.HERO_STAR;
  }

  protected get canAwaken(): boolean {
    return this.unit.star >= GameDataConfig.HERO_WITHOUT_UPSKILL;
  }

  protected abstract stepOf(unit: Unit): StarStep;
  protected abstract drawName(unit: Unit): void;
  protected abstract drawSkills(unit: Unit): void;
  protected abstract hasRedDot(unit: Unit): boolean;
  protected abstract isWaiting(unit: Unit): boolean;
  /** Text of the question whether substitute souls may replace the `missing` ones. */
  protected abstract question(missing: number, substitute: string): string;
  protected abstract send(unit: Unit): void;

  setData(unit: Unit = this.unit): void {
    const { common } = this;
    this.unit = unit;
    this.step = this.stepOf(unit);
    this.drawName(unit);
    common.getChild('com_xin').setPage('c_star', unit.star);
    common.setPage('c_full', this.atTop ? 1 : this.canAwaken ? 2 : 0);
    const [nowProp, afterProp] = this.step.props.map(readProps);
    showGains(
      common.getChild('lst_prop'),
      nowProp.map((prop, i) => ({ key: prop.key, now: gainText(prop), next: gainText(afterProp[i]) })),
      this.atTop,
    );
    this.drawSkills(unit);
    this.refreshItem();
    this.UpdataSilver();
  }

  refreshItem(): void {
    const { stones, souls } = this.step;
    showSouls(this.common.getChild('com_suiBar'), souls);
    if (stones) {
      const view = this.common.getChild('com_suiBar2');
      const [kind, id] = stones.split(':');
      ComSlot.setComSlot(view.getChild('com_slot'), `${kind}:${id}:0`, false).setOnClick(false);
      view.getChild('bar_frag_long').max = costCount(stones);
      view.getChild('bar_frag_long').value = CharData.getResValue(id);
    }
    this.refreshBtnState();
  }

  UpdataSilver(): void {
    const cost = this.common.getChild('com_cost');
    cost.icon = ResConfig.getUItemIconUrl(this.step.silver.split(':')[1]);
    cost.title = ComFunConfig.frameColorCurrSilver(costCount(this.step.silver));
    this.refreshBtnState();
  }

  refreshBtnState(): void {
    this.common.getChild('btn_Star_ltx').showRedPoint(this.hasRedDot(this.unit));
  }

  UpStar(): void {
    if (!this.isWaiting(this.unit)) this.pay();
    guideDone();
  }

  private pay(): void {
    const {
      unit,
      step: { souls, stones, silver },
    } = this;
    const { own, all } = countSouls(souls);
    const lacks = { souls: all < souls.needed, stones: !!stones && !canPay(stones), silver: !canPay(silver) };
    const lack = this.order.find((kind) => lacks[kind]);
    if (lack === 'silver') HeroData.getMoneyFrom(costCount(silver));
    else if (lack === 'stones') showSource(stones);
    else if (lack === 'souls') HeroData.getNeedItemFrom(souls.own, souls.needed);
    else if (own >= souls.needed) this.send(unit);
    else {
      const { star } = unit;
      // Sends nothing if the unit has gained a star while the message box was open, because the player agreed to one
      // star only.
      const sureToUp = () => unit.star === star && !this.isWaiting(unit) && this.send(unit);
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: this.question(souls.needed - own, HeroData.getNameByID(souls.substitute)),
        okHandler: Callback.of(null, sureToUp),
      });
    }
  }
}
