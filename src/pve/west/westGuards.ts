import { BattleType } from '../../core/BattleType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { Prop } from '../../core/readProps';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { HeroData } from '../../hero/heroes/HeroData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { InstanceZSXYLogic } from './InstanceZSXYLogic';

/** Opens the window that chooses the guards of a chapter. */
export function onClickSetHero(chapter: number): void {
  openPanel(PanelManageIdx.HERO_TEAM_WND, {
    nFormationID: BattleType.COMBAT_TYPE_ZSXY_ZS,
    nGroupUID: chapter,
    nCombatBtnLangId: Text.CONFIRM_CHOICE,
    aryHero: heroCandidates(),
    hCallback: Callback.of(null, (uids: number[]) => InstanceZSXYLogic.saveHero(chapter, uids)),
  });
}

/** Shows a hero who guards a chapter in a slot of the window; without a hero, empties the slot. */
export function showGuard(slot: UiOf<'Common/Com_Slot_Default'>, heroId: number | undefined): void {
  const hero = heroId === undefined ? undefined : HeroData.getHeroById(heroId);
  if (!hero) {
    ComSlot.clear(slot);
    return;
  }
  const { id: itemID, lv: itemValue, star, potential, rank: heroRank } = hero;
  ComSlot.createEx(slot, { type: ComSlot.HERO, itemID, itemValue, star, potential, heroRank });
}

/** Lists attributes, one in each row; "--" if there are none. Attributes that strengthen enemies are marked red. */
export function listProps(list: UiList, props: readonly Prop[], { areEnemies }: { areEnemies: boolean }): void {
  list.itemRenderer = (index: number, row: UiOf<'FuBen/west_buff'>) => {
    const prop = props[index];
    const strengthensEnemies = areEnemies && prop && prop.share + prop.flat > 0;
    row.setPage('c_active', strengthensEnemies);
    row.getChild('title').text = prop ? InstanceZSXYLogic.textPropsByNum(prop) : '--';
  };
  list.numItems = Math.max(1, props.length);
}
