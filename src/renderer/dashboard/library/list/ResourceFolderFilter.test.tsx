// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { ResourceFolderFilter } from './ResourceFolderFilter.tsx';

const folders = Array.from({ length: 11 }, (_, index) => ({
  id: index + 1,
  name: `Folder ${index + 1}`,
  user_id: 7,
  createdAt: '',
  updatedAt: '',
}));
const onChange = vi.fn();

const Filter = ({ start }: { start?: string }) => {
  const [value, setValue] = useState(start);
  return (
    <ResourceFolderFilter
      folders={folders}
      value={value}
      onChange={(next) => {
        onChange(next);
        setValue(next);
      }}
    />
  );
};

afterEach(cleanup);

const option = (name: string) => screen.getByRole('option', { name });

test('ten folders at once, and the typed text stays for the next one', async () => {
  const user = userEvent.setup();
  render(<Filter start="1,2,3,4,5,6,7,8,9" />);
  await user.type(screen.getByRole('combobox'), 'folder 1');
  await user.click(option('Folder 10'));
  expect(onChange).toHaveBeenLastCalledWith('1,2,3,4,5,6,7,8,9,10');
  expect(option('Folder 11').getAttribute('aria-disabled')).toBe('true');
  await user.click(option('Folder 1'));
  expect(onChange).toHaveBeenLastCalledWith('2,3,4,5,6,7,8,9,10');
  expect(option('Folder 11').getAttribute('aria-disabled')).toBe('false');
  expect(screen.getByRole<HTMLInputElement>('combobox').value).toBe('folder 1');
});

test('without the last folder the library is whole again', async () => {
  const user = userEvent.setup();
  render(<Filter start="3" />);
  await user.click(screen.getByRole('combobox'));
  await user.click(option('Folder 3'));
  expect(onChange).toHaveBeenLastCalledWith(undefined);
});
