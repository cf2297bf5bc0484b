const PickerWindow = () => null;

export default PickerWindow;
