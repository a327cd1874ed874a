import { PlayerGroupsData } from '../../../citywar/PlayerGroupsData';
import { PlayerGroupsLogic } from '../../../citywar/PlayerGroupsLogic';
import { BattleConfig } from '../../../battle/sim/BattleConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { num } from '../../../core/num';
import { ResConfig } from '../../../core/ResConfig';
import { Setting } from '../../../core/settings';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { formationAt } from '../../../ui/widgets/teamLook';
import { CommonBattleTeamData } from '../../teams/CommonBattleTeamData';
import { HeroData } from '../../heroes/HeroData';
import { CampData } from '../../troops/CampData';
import { phantomFigure } from '../../wornCards';
import { type Card, entryOf, CardCell } from './cards';
import { type Side, wearerOf, cardsWornBy } from './wearers';
import type { PhantomSelectParam } from './phantomRecords';

const SIDES: readonly Side[] = ['hero', 'army'];
const LISTS = { hero: 'lst_hero', army: 'lst_army' } as const;
const uidOf = (card: Card | undefined) => (card ? num(card.phantomBodyUid) : 0);

/** The cards that the heroes of a team wear, and those of the troops they lead. */
function cardsOfTeam(heroIds: readonly number[]): Record<Side, Card[]> {
  const heroes = heroIds.flatMap((id) => HeroData.getHeroById(id) ?? []);
  const troops = heroes.flatMap(({ itArmy }) => (itArmy && CampData.inst.getCamp(itArmy)) || []);
  return {
    hero: heroes.flatMap((hero) => cardsWornBy(wearerOf('hero', hero))),
    army: troops.flatMap((troop) => cardsWornBy(wearerOf('army', troop))),
  };
}

/**
 * Chooses the phantom cards that decide how a team looks to other players. Only cards that its heroes and their troops
 * wear can be chosen.
 */
export class PhantomSelect extends QF_Window<'Hero3/PhantomSelect'> {
  private record!: PhantomSelectParam;
  /** The listed cards. The first row of each list means "no card", so the card at index 0 is in the second row. */
  private cards: Record<Side, Card[]> = { hero: [], army: [] };
  /** Uids of the chosen cards; 0 for no card. */
  private readonly chosen: Record<Side, number> = { hero: 0, army: 0 };

  constructor() {
    super('Hero3/PhantomSelect');
    for (const side of SIDES) {
      const list = this.view.getChild(LISTS[side]);
      list.setRenderer(this, (index: number, cell: UiOf<'Hero3/phantom_cell'>) =>
        this.drawCard(this.cards[side][index - 1], cell),
      );
      list.on('clickitem', this, () => {
        this.chosen[side] = uidOf(this.cards[side][list.selectedIndex - 1]);
        this.showTeam();
      });
    }
    this.view.getChild('btn_ok').onClick(this, this.confirm);
  }

  /** Lists the cards that the heroes of the team and their troops wear, and selects those that were chosen before. */
  override onDisplay(record: PhantomSelectParam): boolean {
    super.onDisplay(record);
    this.record = record;
    // A team for a single battle has no troop group: `record` itself describes the team.
    const group = record.groupUid ? PlayerGroupsData.inst.getGroupsByUID(record.groupUid) : null;
    this.cards = cardsOfTeam(group?.aryValidHeroID ?? record.aryHeroId);
    this.chosen.hero = group?.phantomHeroUID ?? record.pHeroUID;
    this.chosen.army = group?.phantomArmyUID ?? record.pArmyUID;
    this.view.getChild('lod_team_bg').url = ResConfig.getBg('ground_back');
    for (const side of SIDES) this.listCards(side);
    this.showTeam();
    return true;
  }

  /** Lists the cards for heroes or for troops, and selects the chosen one. */
  private listCards(side: Side): void {
    const list = this.view.getChild(LISTS[side]);
    const chosenIndex = this.cards[side].findIndex((card) => uidOf(card) === this.chosen[side]);
    // The first row means "no card". It is selected if no card is chosen.
    list.numItems = this.cards[side].length + 1;
    list.selectedIndex = chosenIndex + 1;
  }

  private drawCard(card: Card | undefined, cell: UiOf<'Hero3/phantom_cell'>): void {
    cell.setPage('c_use', card ? CardCell.FREE : CardCell.NO_CARD);
    const slot = cell.getChild('com_slot');
    if (card) ComSlot.setComSlot(slot, entryOf(card), false).setOnClick(false);
    else ComSlot.clear(slot);
  }

  /** Ids of the animations for the chosen cards. Without a chosen card, the id of the default animation. */
  private get figures(): [hero: number, troop: number] {
    const [defaultHero, defaultTroop] = TemplateReader.getGameConfig(Setting.DEFAULT_FIGURES).split(':').map(Number);
    return [this.chosenFigure('hero') || defaultHero, this.chosenFigure('army') || defaultTroop];
  }

  private chosenFigure(side: Side): number {
    const card = this.cards[side].find((candidate) => uidOf(candidate) === this.chosen[side]);
    return card ? phantomFigure(card) : 0;
  }

  private showTeam(): void {
    formationAt(this.view.getChild('lod_show').node).refresh(...this.figures, BattleConfig.DIR_BOTTOM_LEFT);
  }

  /**
   * Sends the appearance of a troop group, which its phantom cards determine, to the server. That of a team for one
   * battle is kept until the battle starts.
   */
  private confirm(): void {
    const { groupUid, teamIdx } = this.record;
    const { hero: pHeroUID, army: pArmyUID } = this.chosen;
    if (groupUid) {
      PlayerGroupsLogic.sendUpdatePhantomId(groupUid, pHeroUID, pArmyUID);
    } else {
      const [phantomShowHeroID, phantomShowArmyID] = this.figures;
      CommonBattleTeamData.inst.phantom[teamIdx] = { pHeroUID, pArmyUID, phantomShowHeroID, phantomShowArmyID };
      GameEventManager.event(GameEventType.PHANTOMSELECT_UPDATE);
    }
    this.closeInterface();
  }
}
