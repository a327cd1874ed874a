export { BagMerge } from './BagMerge';
export { BagPropertyPopup } from './BagPropertyPopup';
export { BagSell } from './BagSell';
export { BagUse } from './BagUse';
export { BagUseSelect } from './BagUseSelect';
export { BagUseSelectMore } from './BagUseSelectMore';
export { ItemExchange } from './ItemExchange';
export { ItemExchangeSelect } from './ItemExchangeSelect';
