import type { Id } from '#shared/records.ts';

export type ExampleStatus = 'pending' | 'active' | 'declined';
export const STATUS_TEXTS = {
  pending: 'resourceCenter.statusPending',
  active: 'resourceCenter.statusAccepted',
  declined: 'resourceCenter.statusDeclined',
} as const;

export type ExampleType = 'text' | 'code';

export interface ResourceExample {
  id: number;
  name: string;
  type: ExampleType;
  value: string;
  tag: string[];
  categoryId: number;
  category: string;
  status: ExampleStatus;
  reason?: string | null;
  theme: string | null;
  language: string | null;
  tabSize: number | null;
  createdAt: string;
  updatedAt?: string;
  user_id: Id | null;
}

export interface ResourceExampleCategory {
  id: number;
  name: string;
}

export interface ResourceExampleTag {
  name: string;
  usageCount?: number;
}

export interface ResourceExampleListQuery {
  /** From 1. */
  page?: number;
  pageSize?: number;
  q?: string;
  categoryId?: Id;
  userId?: Id;
  status?: ExampleStatus;
  /** Tags with commas between them. */
  tags?: string;
  orderDirection?: 'asc' | 'desc';
  orderBy?: 'created_at';
}

export interface ResourceExampleBody {
  user_id: Id | undefined;
  name: string;
  type: ExampleType;
  value: string;
  tag: string[];
  theme: string;
  language: string;
  tabSize: number;
  categoryId: number;
  status: 'pending';
}
