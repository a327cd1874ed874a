import { explain } from '../../../core/explain';
import { ComFunConfig } from '../../../core/ComFunConfig';
import { canPay } from '../../../core/costs';
import { GameEventManager } from '../../../core/GameEventManager';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Callback } from '../../../engine/Callback';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { Proto } from '../../../proto/Proto';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showSource } from '../../../ui/widgets/costLine';
import { baseQuality } from '../../heroes/heroSouls';
import { HeroData } from '../../heroes/HeroData';
import { HeroLogic } from '../../heroes/HeroLogic';
import { Look, showSkillOf } from '../shared/skillCell';
import { type Candidate, Partner, partnersOf } from './partners';
import type { HeroSkChangeParam } from './skillRecords';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

const ASK_TEXT = 110258;
const HELP_TEXT = 9900241;
/** `type` of the request: exchanges a skill instead of ending an exchange. */
const EXCHANGE = 0;

/** Chooses the hero with whom a skill is exchanged, and shows the cost. */
export class HeroSkChange extends QF_Window<'Hero3/com_Fate2'> {
  private record!: HeroSkChangeParam;
  private candidates: Candidate[] = [];
  /** Id of the selected hero. `partner` is set only if he can exchange the skill. */
  private selectedId = 0;
  private partner: Candidate | undefined;
  private costs: string[] = [];

  constructor() {
    super('Hero3/com_Fate2');
    const { view } = this;
    const heroList = view.getChild('lst_hero');
    heroList.setRenderer(this, this.drawHero);
    heroList.on('clickitem', this, () => this.pick(heroList.selectedIndex));
    view.getChild('lst_cost').setRenderer(this, this.drawCost);
    view.getChild('btn_skill').onClick(this, this.onExchange);
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
  }

  override onDisplay(record: HeroSkChangeParam): boolean {
    super.onDisplay(record);
    this.record = record;
    this.selectedId = 0;
    this.draw();
    GameEventManager.onMsg(Proto.API.ProtoHero_HeroResonanceReq, this, this.closeInterface);
    return true;
  }

  protected override belongingsChanged(): void {
    this.draw();
  }

  /** Lists the heroes. The selected hero stays selected, although his place in the list may have changed. */
  private draw(): void {
    this.candidates = partnersOf(this.record);
    const heroList = this.view.getChild('lst_hero');
    heroList.numItems = this.candidates.length;
    const index = this.candidates.findIndex(({ id }) => id === this.selectedId);
    heroList.selectedIndex = Math.max(0, index);
    this.selectHero(this.candidates[heroList.selectedIndex]);
  }

  /** The skill that a hero would give in the exchange. */
  private skillOf({ id, hero }: Candidate): { skill: number; level: number } {
    return { skill: HeroData.getSkillID(id, this.record.idx), level: hero?.FSkLv[this.record.idx] ?? 0 };
  }

  private drawHero(index: number, cell: UiOf<'Hero3/skill_choice'>): void {
    const candidate = this.candidates[index];
    const { skill, level } = this.skillOf(candidate);
    showSkillOf(cell, candidate.id, skill, level, candidate.state === Partner.READY ? Look.learned : Look.barred);
  }

  private pick(index: number): void {
    const candidate = this.candidates[index];
    const { skill, level } = this.skillOf(candidate);
    ComSlot.ShowItemInfo(ComSlot.SKILL, skill, level);
    this.selectHero(candidate);
  }

  /** Shows what the exchange with a hero costs, or why he cannot exchange the skill. */
  private selectHero(candidate: Candidate | undefined): void {
    this.selectedId = candidate?.id ?? 0;
    this.partner = candidate?.state === Partner.READY ? candidate : undefined;
    this.costs = this.partner
      ? HeroData.getSkChangeCost(baseQuality(this.record.heroId), baseQuality(this.partner.id))
      : [];
    this.view.setPage('c_tab', candidate?.state ?? Partner.UNFIT);
    this.view.getChild('lst_cost').numItems = this.costs.length;
  }

  private drawCost(index: number, row: UiOf<'Hero3/com_Fate2.lst_cost_item'>): void {
    ComSlot.setComSlot(row.getChild('icon'), this.costs[index], false);
    row.getChild('title').text = ComFunConfig.frameColorCurrItem2(this.costs[index]);
  }

  /** Asks whether the two heroes shall exchange their skills, or shows where to get what the player lacks for it. */
  private onExchange(): void {
    const { heroId, idx: skillPlace } = this.record;
    const hero = HeroData.getHeroById(heroId);
    const partner = this.partner?.hero;
    if (!partner || !hero) return;
    const missingCost = this.costs.find((cost) => !canPay(cost));
    if (missingCost) return showSource(missingCost);
    // Both heroes have the same quality, so their names have the same colour.
    const nameColor = ResConfig.getTxtQulityColor(hero.potential + 1);
    const partnerUid = partner.uid;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(ASK_TEXT, [nameColor, hero.name, nameColor, partner.name]),
      // The server counts the skills from 1.
      okHandler: Callback.of(null, () =>
        HeroLogic.sendHeroResonanceReq(hero.uid, partnerUid, skillPlace + 1, EXCHANGE),
      ),
    });
  }
}
