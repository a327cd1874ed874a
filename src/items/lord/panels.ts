export { BagEquipDetailCom } from './BagEquipDetailCom';
export { BagIntensify } from './BagIntensify';
export { BagResonanceProp } from './BagResonanceProp';
export { BagResonanceSuccess } from './BagResonanceSuccess';
export { BagSetStone } from './BagSetStone';
