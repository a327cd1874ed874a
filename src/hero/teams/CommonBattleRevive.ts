import { GameEventManager } from '../../core/GameEventManager';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiButton } from '../../engine/ui/UiButton';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { buyRevivals } from '../../ui/widgets/buyRevivals';
import { HeroData } from '../heroes/HeroData';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const REVIVE_ACTION = 5;
const CHOSEN_TEXT = 1106078;
const TOO_MANY_CHOSEN_TEXT = 1106081;
const ONLY_STRONGEST_TEXT = 1106076;

/** Window to revive heroes who were defeated in the fights for city offices (official posts in a city). */
export class CommonBattleRevive extends QF_Window<'HeroTeam/com_rebirth'> {
  private heroes: HeroDataClass[] = [];
  private readonly chosenHeroes = new Set<number>();

  constructor() {
    super('HeroTeam/com_rebirth');
    const { view } = this;
    view.getChild('lst_hero').setRenderer(this, this.drawHero);
    view.getChild('btn_rebirth2').onClick(this, () => {
      this.revive(this.heroes.filter(({ id }) => this.chosenHeroes.has(id)));
      this.closeInterfaceAndRestore();
    });
    view.getChild('btn_rebirth1').onClick(this, this.reviveAll);
    view.getChild('btn_add2').onClick(this, buyRevivals);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.chosenHeroes.clear();
    this.update();
    GameEventManager.onMsg(Proto.API.ProtoCityPos_CityPosCommonReq, this, () => this.update());
    return true;
  }

  private get revivalsLeft(): number {
    return ManageBasis.CityData.PlayerPosInfo.recoverTimes;
  }

  /** Lists the defeated heroes. Also called after heroes were revived, or revivals were bought. */
  private update(): void {
    const defeatedHeroes = ManageBasis.CityData.CityOfficerDeadHero.flatMap((id) => HeroData.getHeroById(id) ?? []);
    this.heroes = defeatedHeroes.sort((a, b) => b.strength - a.strength);
    this.updateChoice();
    const { view } = this;
    view.getChild('text_desc2').text = TemplateReader.getLanguageById2(Text.REVIVALS_LEFT, this.revivalsLeft);
    view.getChild('lst_hero').numItems = this.heroes.length;
    this.showChoice();
  }

  /**
   * Heroes who were revived are no longer chosen. If there are too few revivals for the chosen heroes, those chosen
   * first are dropped until the revivals are enough.
   */
  private updateChoice(): void {
    for (const id of this.chosenHeroes) {
      const isRevived = !this.heroes.some((hero) => hero.id === id);
      const areTooManyChosen = this.chosenHeroes.size > this.revivalsLeft;
      if (isRevived || areTooManyChosen) this.chosenHeroes.delete(id);
    }
  }

  /** Shows a defeated hero. A tap chooses him for revival, or no longer chooses him. */
  private drawHero(index: number, item: UiButton<'HeroTeam/com_rebirth.lst_hero_item'>): void {
    const { id, lv, star, potential } = this.heroes[index];
    item.name = `hero_${id}`;
    item.selected = this.chosenHeroes.has(id);
    item.setPage('c_dead', true);
    const slot = item.getChild('com_hero');
    ComSlot.createEx(slot, { type: ComSlot.HERO, itemID: id, itemValue: lv, star, potential });
    slot.setPage('c_dead', true);
    item.offAll(this);
    item.onClick(this, () => {
      // The tap has already changed `selected`. `chooseHero` returns false if there is no revival left for him.
      if (item.selected) item.selected = this.chooseHero(id);
      else this.chosenHeroes.delete(id);
      this.showChoice();
    });
  }

  /** Chooses a hero if the player has a revival for him. Returns whether he is chosen. */
  private chooseHero(id: number): boolean {
    if (this.chosenHeroes.size < this.revivalsLeft) this.chosenHeroes.add(id);
    else if (this.revivalsLeft) prompt(TOO_MANY_CHOSEN_TEXT, this.revivalsLeft);
    else prompt(Text.TOO_FEW_REVIVALS);
    return this.chosenHeroes.has(id);
  }

  private showChoice(): void {
    const { size } = this.chosenHeroes;
    this.view.getChild('text_free2').text = TemplateReader.getLanguageById2(CHOSEN_TEXT, size, this.revivalsLeft);
    this.view.getChild('btn_rebirth2').enabled = size > 0;
  }

  /** Revives all heroes. If there are too few revivals, revives only the strongest heroes after a question. */
  private reviveAll(): void {
    if (!this.revivalsLeft) {
      prompt(Text.TOO_FEW_REVIVALS);
      return;
    }
    const reviveStrongest = () => {
      // The strongest heroes come first in the list.
      this.revive(this.heroes.slice(0, this.revivalsLeft));
      this.closeInterface();
    };
    const canReviveAll = this.heroes.length <= this.revivalsLeft;
    if (canReviveAll) reviveStrongest();
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById2(ONLY_STRONGEST_TEXT, this.revivalsLeft),
        okHandler: Callback.of(null, reviveStrongest),
      });
  }

  private revive(heroes: readonly HeroDataClass[]): void {
    const ids = heroes.map(({ id }) => id).join();
    if (ids) ManageBasis.classes.CityLogic.sendCityPosCommon(REVIVE_ACTION, 0, null, ids);
  }
}
