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
const EXCHANGE = 0;

/** Chooses the hero with whom a skill is exchanged, and shows the cost. */
export class HeroSkChange extends QF_Window<'Hero3/com_Fate2'> {
  private record!: HeroSkChangeParam;
  private candidates: Candidate[] = [];
  /** Id of the selected hero. `chosen` is set only if he can exchange the skill. */
  private selectedId = 0;
  private chosen: Candidate | undefined;
  private costs: string[] = [];

  constructor() {
    super('Hero3/com_Fate2');
    const { view } = this;
    const heroes = view.getChild('lst_hero');
    heroes.setRenderer(this, this.drawHero);
    heroes.on('clickitem', this, () => this.pick(heroes.selectedIndex));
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

  private draw(): void {
    this.candidates = partnersOf(this.record);
    const heroes = this.view.getChild('lst_hero');
    heroes.numItems = this.candidates.length;
    const index = this.candidates.findIndex(({ id }) => id === this.selectedId);
    heroes.selectedIndex = Math.max(0, index);
    this.describe(this.candidates[heroes.selectedIndex]);
  }

  private skillOf({ id, hero }: Candidate): { skill: number; level: number } {
    return { skill: HeroData.getSkillID(id, this.record.idx), level: hero?.FSkLv[this.record.idx] ?? 0 };
  }

  private drawHero(index: number, cell: UiOf<'Hero3/skill_choice'>): void {
    const candidate = this.candidates[index];
    const { skill, level } = this.skillOf(candidate);
    showSkillOf(cell, candidate.id, skill, level, candidate.state === Partner.ready ? Look.learned : Look.barred);
  }

  private pick(index: number): void {
    const candidate = this.candidates[index];
    const { skill, level } = this.skillOf(candidate);
    ComSlot.ShowItemInfo(ComSlot.SKILL, skill, level);
    this.describe(candidate);
  }

  private describe(candidate: Candidate | undefined): void {
    this.selectedId = candidate?.id ?? 0;
    this.chosen = candidate?.state === Partner.ready ? candidate : undefined;
    this.costs = this.chosen
      ? HeroData.getSkChangeCost(baseQuality(this.record.heroId), baseQuality(this.chosen.id))
      : [];
    this.view.setPage('c_tab', candidate?.state ?? Partner.unfit);
    this.view.getChild('lst_cost').numItems = this.costs.length;
  }

  private drawCost(index: number, row: UiOf<'Hero3/com_Fate2.lst_cost_item'>): void {
    ComSlot.setComSlot(row.getChild('icon'), this.costs[index], false);
    row.getChild('title').text = ComFunConfig.frameColorCurrItem2(this.costs[index]);
  }

  private onExchange(): void {
    const {
      chosen,
      record: { heroId, idx },
    } = this;
    const hero = HeroData.getHeroById(heroId);
    if (!chosen?.hero || !hero) return;
    const missing = this.costs.find((cost) => !canPay(cost));
    if (missing) return showSource(missing);
    const color = ResConfig.getTxtQulityColor(hero.potential + 1);
    const partner = chosen.hero.uid;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(ASK_TEXT, [color, hero.name, color, chosen.hero.name]),
      okHandler: Callback.of(null, () => HeroLogic.sendHeroResonanceReq(hero.uid, partner, idx + 1, EXCHANGE)),
    });
  }
}
