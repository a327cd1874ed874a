import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply, type Request } from '../proto/Proto';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { EquipData } from './EquipData';
import { intensifyRowId } from './equipRules';
import { gainedLines } from './gainedLines';

const { API } = Proto;

type OnePlace = Reply<'ProtoSmithy_IntensifyOnePartReq'>;
type WireSuit = Reply<'ProtoSmithy_SmithyGetQuickSaveEquipReq'>['quickEquip'][number];

const ONE_PLACE = 1;
const ALL_PLACES = 2;

/** Stage position of the floating texts for gained attributes. `BagIntensify` sets it. */
export const gainsFrom = { x: 0, y: 0 };

export function sendIntensifyOnePartReq({
  suitId,
  partId,
  count,
}: Pick<Request<'ProtoSmithy_IntensifyOnePartReq'>, 'suitId' | 'partId' | 'count'>): void {
  Requests.send(API.ProtoSmithy_IntensifyOnePartReq, { suitId, partId, count }, { once: true });
}

/** A place of a suit has got a higher level: shows what the player gains by it. */
export function recvIntensifyOnePartResp(reply: OnePlace): void {
  const equips = EquipData.inst;
  const { suitId, partId, partLevel, resonanceLevel } = reply;
  const before = equips.getCurSuitIntensify(suitId, partId);
  floatTips(ONE_PLACE, reply);
  equips.setIntensify(suitId, partId, partLevel, resonanceLevel);
  GameEventManager.eventMsg(API.ProtoSmithy_IntensifyOnePartReq);
  GameEventManager.event(GameEventType.INTENSIFY_UPVALUE, [[{ PosId: partId, Value: partLevel - before }]]);
}

export function sendIntensifyAllPartReq({ suitId }: { suitId: number }): void {
  Requests.send(API.ProtoSmithy_IntensifyAllPartReq, { suitId }, { once: true });
}

/** All places of a suit have got higher levels: shows what the player gains by them. */
export function recvIntensifyAllPartResp({ quickEquip: newSuit }: Reply<'ProtoSmithy_IntensifyAllPartReq'>): void {
  if (!newSuit) return;
  const equips = EquipData.inst;
  // Must be shown before the new levels are stored, because it compares them with the old ones.
  floatTips(ALL_PLACES, newSuit);
  const levelOf = (place: number) => equips.getCurSuitIntensify(newSuit.suitId, place);
  const gainedLevels = Object.entries(newSuit.partInfo)
    .map(([place, level]) => ({ PosId: Number(place), Value: level - levelOf(Number(place)) }))
    .filter(({ Value }) => Value !== 0);
  // Stores the new levels.
  equips.recoverEquip(newSuit);
  GameEventManager.eventMsg(API.ProtoSmithy_IntensifyAllPartReq);
  GameEventManager.event(GameEventType.INTENSIFY_UPVALUE, [gainedLevels]);
}

/**
 * Shows the attributes that the player gains from new levels of a suit's places, such as the helmet. Also announces a
 * new resonance level (a bonus for the levels of all places). Must run before the new levels are stored, because it
 * compares them with the old ones. `_kind` has no effect.
 */
export function floatTips(_kind: number, newLevels: OnePlace | WireSuit): void {
  const equips = EquipData.inst;
  const { suitId } = newLevels;
  const levelByPlace = effectiveLevels(newLevels);
  const oldLevelOf = (place: number) => equips.getCurSuitIntensify(suitId, place);
  const oldAttributes = levelByPlace.flatMap(([place]) => propsOf(suitId, place, oldLevelOf(place)));
  const newAttributes = levelByPlace.flatMap(([place, newLevel]) => propsOf(suitId, place, newLevel));
  const oldResonance = equips.getCurSuitResonance(suitId);
  const newResonance = resonanceOf(newLevels);
  const hasNewResonance = newResonance !== oldResonance;
  if (hasNewResonance) {
    openPanel(PanelManageIdx.BAG_RESONANCE_SUCCESS, { Rsonlv: newResonance, suitId });
    oldAttributes.push(...(equips.getResonanceProp(suitId, oldResonance) ?? []));
    newAttributes.push(...(equips.getResonanceProp(suitId, newResonance) ?? []));
  }
  floatLines(gainedLines(oldAttributes, newAttributes));
}

/** The resonance level in a message. The two messages spell its field differently. */
function resonanceOf(newLevels: OnePlace | WireSuit): number {
  return 'partId' in newLevels ? newLevels.resonanceLevel : newLevels.resonaceLevel;
}

function floatLines(aryItem: ReturnType<typeof gainedLines>): void {
  if (!aryItem.length) return;
  CommonLabelController.addController({
    strConName: 'Com_FloatText',
    strTxName: 'fadeIn',
    ...gainsFrom,
    mapParam: { aryItem },
  });
}

/** Places with their new levels. In a whole suit, the levels of places without a piece give nothing. */
function effectiveLevels(newLevels: OnePlace | WireSuit): [place: number, level: number][] {
  if ('partId' in newLevels) return [[newLevels.partId, newLevels.partLevel]];
  return Object.entries(newLevels.partInfo)
    .filter(([place]) => newLevels.equips[place])
    .map(([place, level]) => [Number(place), level]);
}

/** Attribute texts that a place of a suit gives at a level. */
function propsOf(suit: number, place: number, level: number): string[] {
  const row = TemplateReader.getTemplateById<string>(TemplateReader.EQUIPPOSITION, intensifyRowId(suit, level));
  return EquipData.parseProp(String(row?.[`prop${place}`] ?? ''));
}
