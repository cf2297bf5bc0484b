import Alert from '@mui/material/Alert';
import AlertTitle from '@mui/material/AlertTitle';

export const CouldNotLoad = ({ text }: { text: string }) => (
  <Alert severity="error">
    <AlertTitle>Could not load</AlertTitle>
    {text}
  </Alert>
);
