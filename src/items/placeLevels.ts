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

export function recvIntensifyAllPartResp({ quickEquip }: Reply<'ProtoSmithy_IntensifyAllPartReq'>): void {
  if (!quickEquip) return;
  const equips = EquipData.inst;
  floatTips(ALL_PLACES, quickEquip);
  const gains = Object.entries(quickEquip.partInfo)
    .map(([place, level]) => ({
      PosId: Number(place),
      Value: level - equips.getCurSuitIntensify(quickEquip.suitId, Number(place)),
    }))
    .filter(({ Value }) => Value !== 0);
  equips.recoverEquip(quickEquip);
  GameEventManager.eventMsg(API.ProtoSmithy_IntensifyAllPartReq);
  GameEventManager.event(GameEventType.INTENSIFY_UPVALUE, [gains]);
}

export function floatTips(_kind: number, data: OnePlace | WireSuit): void {
  const equips = EquipData.inst;
  const { suitId } = data;
  const isOnePlace = 'partId' in data;
  const levels = isOnePlace
    ? [[data.partId, data.partLevel]]
    : Object.entries(data.partInfo)
        .filter(([place]) => data.equips[place])
        .map(([place, level]) => [Number(place), level]);
  const before = levels.flatMap(([place]) => propsOf(equips.getIntensifyId(suitId, place), place));
  const after = levels.flatMap(([place, level]) => propsOf(intensifyRowId(suitId, level), place));
  const resonance = isOnePlace ? data.resonanceLevel : data.resonaceLevel;
  const oldResonance = equips.getCurSuitResonance(suitId);
  if (resonance !== oldResonance) {
    openPanel(PanelManageIdx.BAG_RESONANCE_SUCCESS, { Rsonlv: resonance, suitId });
    before.push(...(equips.getResonanceProp(suitId, oldResonance) ?? []));
    after.push(...(equips.getResonanceProp(suitId, resonance) ?? []));
  }
  const aryItem = gainedLines(before, after);
  if (!aryItem.length) return;
  CommonLabelController.addController({
    strConName: 'Com_FloatText',
    strTxName: 'fadeIn',
    ...gainsFrom,
    mapParam: { aryItem },
  });
}

/** Attribute texts that a place of a suit gives at a level. */
function propsOf(rowId: number, place: number): string[] {
  const row = TemplateReader.getTemplateById<string>(TemplateReader.EQUIPPOSITION, rowId);
  return EquipData.parseProp(String(row?.[`prop${place}`] ?? ''));
}
