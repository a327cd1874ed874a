/*
 * Picks one of five messages about a change in a hero's troops, then sends the new pair of ids as
 * an event. The previous leader and the previous troops decide the case. A pure loss returns
 * early, without the event.
 */
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { heroName } from '../../core/names';

const LOST_TROOP_TEXT = 201189;
const GOT_TROOP_TEXT = 703004;
const REPLACED_TROOP_TEXT = 703005;
const TOOK_TROOP_TEXT = 703006;
const EXCHANGED_TROOPS_TEXT = 703007;

/**
 * Says which troops a hero leads now. `previousLeaderId` is the hero who led these troops before, `previousTroopId` the
 * troops that this hero led before; 0 for none.
 */
export function setTips(heroId: number, previousLeaderId: number, troopId: number, previousTroopId: number): void {
  const [hero, previousLeader] = [heroName(heroId), heroName(previousLeaderId)];
  const [troop, previousTroop] = [troopName(troopId), troopName(previousTroopId)];
  // Troops 5 to 9 and 5 to 0 both count as replaced; 5 to 5 does not.
  const hasReplacedTroop = !!previousTroopId && previousTroopId !== troopId;
  const hasOnlyLostTroop = hasReplacedTroop && !troopId;
  if (hasOnlyLostTroop) {
    prompt(LOST_TROOP_TEXT, previousTroop, hero);
    return;
  }
  // Tested before the two single conditions below, because it implies both and they would hide it.
  const haveExchangedTroops = !!previousLeaderId && hasReplacedTroop;
  if (haveExchangedTroops) prompt(EXCHANGED_TROOPS_TEXT, troop, hero, previousTroop, previousLeader);
  else if (previousLeaderId) prompt(TOOK_TROOP_TEXT, troop, previousLeader, hero);
  else if (hasReplacedTroop) prompt(REPLACED_TROOP_TEXT, troop, previousTroop, hero);
  else prompt(GOT_TROOP_TEXT, troop, hero);
  GameEventManager.event(GameEventType.HERO_BIND_SUP, [heroId, troopId]);
}

/**
 * An id without a table row gives an empty name, not "undefined".
 */
const troopName = (id: number) => String(TemplateReader.getTemplateById(TemplateReader.ARMY, id)?.name ?? '');
