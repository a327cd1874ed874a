import { ComFunConfig } from '../../../core/ComFunConfig';
import { canPay, costCount } from '../../../core/costs';
import { GameEventManager } from '../../../core/GameEventManager';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { Setting } from '../../../core/settings';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showSource } from '../../../ui/widgets/costLine';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { skillDesc } from '../shared/fates';
import { unionRow } from '../../heroes/heroUnions';
import { showEffects, showUnionSkills, unionName } from '../shared/unions';
import type { HeroUnionPropData } from './unionRecords';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

const ASK_RESET_TEXT = 208001;
/** The first tab shows all union lines, each of the others one line. */
const TABS = 5;
const NO_SKILL_NAME = '–';

/**
 * Shows the attributes and skills of a hero's union lines, and resets the lines. The first tab is for all lines, the
 * others for one line each.
 */
export class HeroUnionProp extends QF_Window<'Hero3/com_prop'> {
  private hero!: HeroDataClass;

  constructor() {
    super('Hero3/com_prop');
    const { view } = this;
    const tabs = view.getChild('lst_tab');
    tabs.itemRenderer = (index: number, tab: UiOf<'Hero3/com_prop.lst_tab_item'>) => {
      tab.getChild('title').text = index ? unionName(index) : TemplateReader.getLanguageById(Text.ALL);
      tab.setPage('c_state', index === this.hero.heroActUnion);
    };
    tabs.on('clickitem', this, this.refresh);
    view.getChild('btn_add').onClick(this, this.reset);
    view.getChild('lbl_cost').onClick(this, () => showSource(this.price));
  }

  /** Number of the selected union line; 0 for all union lines. */
  private get tab(): number {
    return Math.max(0, this.view.getChild('lst_tab').selectedIndex);
  }

  /** Price of a reset, "kind:item:count". */
  private get price(): string {
    return TemplateReader.getGameConfig(Setting.UNION_RESET_PRICE);
  }

  /** Opens with the first tab, which sums up all union lines (upgrades) of the hero. */
  override onDisplay(record: HeroUnionPropData): boolean {
    if (!record.heroData) return false;
    super.onDisplay(record);
    this.hero = record.heroData;
    this.view.getChild('lst_tab').numItems = TABS;
    this.view.getChild('lst_tab').selectedIndex = 0;
    GameEventManager.onMsg(Proto.API.ProtoHero_HeroAttackResetReq, this, this.onReset);
    this.refresh();
    return true;
  }

  protected override belongingsChanged(): void {
    this.showPrice();
  }

  /** The selected tab stays, so that the next reset affects the union line that the player sees. */
  private onReset(): void {
    this.hero = HeroData.getHeroByUid(this.hero.uid) ?? this.hero;
    this.view.getChild('lst_tab').refreshVirtualList();
    this.refresh();
  }

  /** Shows what the selected union line (an upgrade of the hero), or all lines in the first tab, give him. */
  private refresh(): void {
    const { view, tab } = this;
    const { heroUnion: allLines } = this.hero;
    // Undefined in the first tab, whose number is 0.
    const selectedLine = allLines[tab - 1];
    const shownLines = selectedLine ? [selectedLine] : allLines;
    // A union line has no attributes yet at its first step.
    const raisedLines = shownLines.filter(({ lv: level, num: step }) => level > 0 || step > 1);
    const attributes = raisedLines.map((line) => unionRow(line)?.prop);
    showEffects(view.getChild('lst_prop'), attributes);
    if (selectedLine) showUnionSkills(view.getChild('lst_skill'), selectedLine);
    this.showActiveSkill();
    view.getChild('btn_add').enabled = raisedLines.length > 0;
    this.showPrice();
  }

  /** Describes the skill of the active union line, which the hero uses in battle. */
  private showActiveSkill(): void {
    const { heroUnion: allLines, heroActUnion: activeType } = this.hero;
    const activeLine = allLines[activeType - 1];
    const skill = activeLine && unionRow(activeLine)?.skill;
    this.view.getChild('text_skill').text = skillDesc(skill) || NO_SKILL_NAME;
  }

  private showPrice(): void {
    const [, item, count] = this.price.split(':').map(Number);
    const cost = this.view.getChild('lbl_cost');
    ComSlot.setComSlot(cost.getChild('icon'), this.price, false).setOnClick(false);
    cost.title = ComFunConfig.frameColorCurrAndNeed3(CharData.getResValue(item), count);
  }

  /** Asks whether to reset the selected union lines (upgrades of the hero) for the price. */
  private reset(): void {
    const { price, tab } = this;
    const { uid } = this.hero;
    // "kind:item:count"
    const currency = HeroData.getNameByID(price.split(':')[1]);
    // The first tab, number 0, resets all lines.
    const payAndReset = () => (canPay(price) ? HeroLogic.sendHeroAttackResetReq(uid, tab) : showSource(price));
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      title: TemplateReader.getLanguageById(Text.RESET),
      content: TemplateReader.getLanguageById(ASK_RESET_TEXT, [costCount(price), currency]),
      okHandler: Callback.of(null, payAndReset),
    });
  }
}
