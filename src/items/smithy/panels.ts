export { Smithy } from './Smithy';
export { SmithyForge } from './SmithyForge';
export { SmithyGem } from './SmithyGem';
export { SmithyGetMaterial } from './SmithyGetMaterial';
export { SmithyMergeMaterial } from './SmithyMergeMaterial';
export { SmithyRandProp } from './SmithyRandProp';
export { SmithySuitProp } from './SmithySuitProp';
