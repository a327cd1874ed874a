import './mailRegister';
