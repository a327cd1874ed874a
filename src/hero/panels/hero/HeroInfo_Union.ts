import { GameDataConfig } from '../../../core/GameDataConfig';
import { MessageBoxID } from '../../../core/MessageBoxID';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { Requests } from '../../../core/Requests';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { Proto } from '../../../proto/Proto';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showSource } from '../../../ui/widgets/costLine';
import { nextUnion, unionSouls } from '../../heroes/heroUnions';
import { baseQuality } from '../../heroes/heroSouls';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass, HeroUnionTrack } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { countSouls, showSouls, type Souls } from '../shared/soulBar';
import { drawLine, drawSkill, type LinePlace } from './unionLines';
import { Page } from '../../../ui/framework/Page';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

const HELP_TEXT = 9900190;
const OPENS_AT_TEXT = 212068;
const SOULS_FOR_STARS_TEXT = 208002;

const LINES = [1, 2, 3, 4] as const;

/**
 * The four union lines of a hero: upgrades that the player raises step by step, for souls (items of this hero). After
 * some steps a line gains a level, which is shown as a star, and its next skill. Only the most advanced line is active:
 * the hero uses its skill in battle.
 *
 * `select` shows what the next step of a line costs, and `raiseLine` requests this step.
 */
export class HeroInfo_Union extends Page<'Hero3/com_union'> {
  private hero!: HeroDataClass;
  /** Type of the union line that the player has selected. */
  private selectedType = 1;
  /** Souls that the next step of the selected union line costs; undefined after its last step. */
  private souls: Souls | undefined;

  constructor() {
    super('Hero3/com_union');
    this.name = 'HeroInfo_Union';
    const { view } = this;
    const help = view.getChild('btn_help');
    help.onClick(this, () =>
      openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
        str: TemplateReader.getLanguageById(HELP_TEXT),
        button: help,
      }),
    );

    view.getChild('btn_prop').onClick(this, () => openPanel(PanelManageIdx.HERO_UNION_PROP, { heroData: this.hero }));
    view.getChild('btn_add').onClick(this, this.raiseLine);
    view.getChild('lst_skill').itemRenderer = (index: number, row: UiOf<'Hero3/com_union.lst_skill_item'>) => {
      const line = this.hero.heroUnion[index];
      drawSkill(line, row, this.isActive(line));
    };
    for (const type of LINES) view.getChild(`com_union${type}`).onClick(this, this.select, [type]);

    const bar = view.getChild('com_suiBar');
    for (const name of ['com_slot', 'btn_add'] as const)
      bar
        .getChild(name)
        .onClick(this, () => this.souls && showSource(`${ComSlot.ITEM}:${this.souls.soulItem}:${this.souls.needed}`));
    bar
      .getChild('bar_frag_long')
      .getChild('com_bubble')
      .getChild('com_item')
      .onClick(this, () => this.souls && showSource(`${ComSlot.ITEM}:${this.souls.substituteItem}`, false));
  }

  /**
   * Shows the union lines (upgrades) of a hero and selects the active one, whose skill he uses in battle.
   * `selectActive` is false or 0 after an upgrade: the selected line then stays.
   */
  setData(hero: HeroDataClass = this.hero, selectActive: boolean | number = true): void {
    const { view } = this;
    this.hero = hero;
    if (selectActive) this.selectedType = hero.heroActUnion;
    HeroData.getHeroNameCom(hero, view.getChild('com_heroname'));
    view.setPage('c_state', this.isOpen);
    view.getChild('text_tips2').text = TemplateReader.getLanguageById(OPENS_AT_TEXT, HeroData.HJStar);
    view.getChild('lst_skill').numItems = hero.heroUnion.length;
    for (const line of hero.heroUnion) {
      const place = view.findChild(`com_union${line.type}`) as LinePlace;
      drawLine(line, place, this.isActive(line));
    }
    this.select(this.selectedType);
  }

  /** Called when the player's souls have changed. */
  refreshItem(): void {
    this.updateCostInfo();
  }

  // Selecting and raising a union line

  private select(selectedType: number): void {
    this.selectedType = selectedType;
    for (const type of LINES) this.view.getChild(`com_union${type}`).setPage('c_state', type === selectedType);
    this.updateCostInfo();
  }

  /**
   * Shows the souls that the next step of the selected union line (an upgrade of the hero) costs. After the last step,
   * there is nothing to raise.
   */
  private updateCostInfo(): void {
    const { view, hero, selectedType } = this;
    const nextStep = nextUnion(hero, selectedType);
    const bar = view.getChild('com_suiBar');
    this.souls = nextStep && {
      soulItem: hero.needSoul,
      // Souls that suit all heroes of this quality can replace his own.
      substituteItem: HeroData.getHeroUseSoul(baseQuality(hero.id)),
      needed: unionSouls(nextStep, hero.id),
    };
    bar.visible = !!this.souls;
    view.getChild('btn_add').enabled = !!this.souls;
    if (this.souls) showSouls(bar, this.souls);
  }

  /** Raises the selected line. If the hero still needs souls for stars, asks first whether to use them here. */
  private raiseLine(): void {
    const { hero } = this;
    const isWaiting = Requests.isOpen(Proto.API.ProtoHero_UpgradeHeroAttackReq, hero.uid);
    if (!this.isOpen || !this.souls || isWaiting) return;
    if (hero.star >= GameDataConfig.HERO_WITHOUT_UPSKILL) this.paySouls();
    else
      ask(MessageBoxID.HERO_UNION_UPGRADE, TemplateReader.getLanguageById(SOULS_FOR_STARS_TEXT), () => this.paySouls());
  }

  /**
   * Requests the next step of the selected union line (an upgrade of the hero). If his own souls are too few, asks
   * whether to add substitutes.
   */
  private paySouls(): void {
    const { hero, selectedType, souls } = this;
    if (!souls) return;
    const { uid } = hero;
    const { ownCount, totalCount } = countSouls(souls);
    const missing = souls.needed - ownCount;
    const requestStep = () => HeroLogic.sendUpgradeHeroAttackReq(uid, selectedType);
    if (ownCount >= souls.needed) requestStep();
    else if (totalCount >= souls.needed)
      ask(
        MessageBoxID.HERO_UNION_SOUL,
        TemplateReader.getLanguageById(Text.USE_STAND_INS, [missing, HeroData.getNameByID(souls.substituteItem)]),
        requestStep,
        missing,
      );
    else HeroData.getNeedItemFrom(souls.soulItem, souls.needed);
  }

  /** Whether the hero has the star that unlocks union lines. */
  private get isOpen(): boolean {
    return this.hero.star >= HeroData.HJStar;
  }

  private isActive({ type }: HeroUnionTrack): boolean {
    return this.isOpen && type === this.hero.heroActUnion;
  }
}

function ask(popupID: number, content: string, onConfirm: () => void, price = 0): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    popupID,
    price,
    content,
    okHandler: Callback.of(null, onConfirm),
  });
}
